import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { procurementText } from '../procurementTexts'

export function StockByWarehouseMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="stock" title={procurementText(lang, 'stock')} />
}

export function ReorderMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="reorder" title={procurementText(lang, 'reorder')} />
}
