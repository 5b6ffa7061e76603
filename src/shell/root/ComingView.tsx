import { ComingScreen } from '../../foundation/kit/ComingScreen'
import { translate } from '../../foundation/text/dictionary'

/** Stands for a view that isn't built yet, by the name that menus give it. */
export const ComingView = ({ labelKey }: { labelKey: string }) => (
  <ComingScreen id={labelKey} ar={translate('ar', labelKey)} en={translate('en', labelKey)} />
)
