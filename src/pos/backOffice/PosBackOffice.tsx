import { BarChart3, Landmark, Printer, Receipt, Settings2, ShoppingCart, Tags } from 'lucide-react'
import { ModuleHub } from '../../foundation/kit/hub'
import { lazyScreen } from '../../foundation/kit/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { cardText } from './cashierCard/texts'
import { backOfficeText } from './texts'

const ReportMount = lazyScreen(() => import('./BackOfficeMounts'), 'ReportMount')
const RegistersMount = lazyScreen(() => import('./BackOfficeMounts'), 'RegistersMount')
const DepositsMount = lazyScreen(() => import('./BackOfficeMounts'), 'DepositsMount')
const CashierAccessMount = lazyScreen(() => import('./BackOfficeMounts'), 'CashierAccessMount')
const LabelsMount = lazyScreen(() => import('./labels/LabelsMount'), 'LabelsMount')
const CatalogueMount = lazyScreen(() => import('./hardware/CatalogueMount'), 'CatalogueMount')
const PosHardwarePanel = lazyScreen(() => import('./hardware/PosHardwarePanel'), 'PosHardwarePanel')

/** What managers do about their tills. */
export function PosBackOffice() {
  const { lang } = useLanguage()
  const { navigation } = useWorkspace()
  return (
    <ModuleHub
      view="pos"
      testId="posadmin-workspace"
      icon={Receipt}
      title={backOfficeText(lang, 'title')}
      subtitle={backOfficeText(lang, 'subtitle')}
      text={backOfficeText}
      actions={[
        {
          label: cardText(lang, 'open_till'),
          icon: ShoppingCart,
          onClick: () => navigation.goTab('sales', { tab: 'pos' }),
        },
      ]}
      groups={[
        { key: 'rep', label: 'rep', icon: BarChart3 },
        { key: 'dep', label: 'dep', icon: Landmark },
        { key: 'lab', label: 'lab', icon: Tags },
        { key: 'hw', label: 'hw', icon: Printer },
        { key: 'set', label: 'set', icon: Settings2 },
      ]}
      tabs={[
        { key: 'reports', group: 'rep', label: 'reports', Screen: ReportMount },
        { key: 'deposits', group: 'dep', label: 'deposits', Screen: DepositsMount },
        { key: 'labels', group: 'lab', label: 'labels', Screen: LabelsMount },
        { key: 'hardware', group: 'hw', label: 'hardware', Screen: PosHardwarePanel },
        { key: 'devcat', group: 'hw', label: 'devcat', Screen: CatalogueMount },
        { key: 'registers', group: 'set', label: 'registers', Screen: RegistersMount },
        { key: 'access', group: 'set', label: 'access', Screen: CashierAccessMount },
      ]}
    />
  )
}
