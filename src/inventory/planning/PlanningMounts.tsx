import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { useLanguage } from '../../foundation/text/language'
import { procurementText } from '../procurementTexts'

export function ControlTowerMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="tower" title={procurementText(lang, 'tower')} />
}

export function ReplenishmentMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="replenish" title={procurementText(lang, 'replenish')} />
}

export function AbcMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="abc" title={procurementText(lang, 'abc')} />
}

export function DeliveryPerformanceMount() {
  const { lang } = useLanguage()
  return <ComingScreen id="perf" title={procurementText(lang, 'perf')} />
}
