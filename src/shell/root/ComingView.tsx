import { ComingScreen } from '../../foundation/kit/ComingScreen'
import type { TextKey } from '../../foundation/text/dictionary'
import { useLanguage } from '../../foundation/text/language'

/** Stands for a view that isn't built yet, by the name that menus give it. */
export function ComingView({ labelKey }: { labelKey: TextKey }) {
  const { t } = useLanguage()
  return <ComingScreen id={labelKey} title={t(labelKey)} />
}
