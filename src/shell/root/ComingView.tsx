import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { type TextKey, translate } from '../../foundation/text/dictionary'

/** Stands for a view that isn't built yet, by the name that menus give it. */
export const ComingView = ({ labelKey }: { labelKey: TextKey }) => (
  <ComingScreen id={labelKey} ar={translate('ar', labelKey)} en={translate('en', labelKey)} />
)
