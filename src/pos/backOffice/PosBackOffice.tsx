/*
 * Builds the managers' page for the tills from a map of lazily loaded screens, labelled groups and
 * one action that leads to the till itself. ModuleHub receives all three and does the laying out,
 * while this component supplies texts in the current language and the navigation.
 */
import { BarChart3, Landmark, Printer, Receipt, Settings2, ShoppingCart, Tags } from 'lucide-react'
import { type HubScreens, ModuleHub } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { cardText } from './cashierCard/texts'
import { backOfficeText } from './texts'

/**
 * Each key stands for one screen of the pos view, and HubScreens ties the map to that view. The
 * second argument is the name of the export to take from the loaded module, so it must match
 * exactly. Four entries import the same module, which is fetched once and then reused.
 */
const POS_SCREENS: HubScreens<'pos'> = {
  reports: lazyScreen(() => import('./BackOfficeMounts'), 'ReportMount'),
  deposits: lazyScreen(() => import('./BackOfficeMounts'), 'DepositsMount'),
  labels: lazyScreen(() => import('./labels/LabelsMount'), 'LabelsMount'),
  hardware: lazyScreen(() => import('./hardware/PosHardwarePanel'), 'PosHardwarePanel'),
  devcat: lazyScreen(() => import('./hardware/CatalogueMount'), 'CatalogueMount'),
  registers: lazyScreen(() => import('./BackOfficeMounts'), 'RegistersMount'),
  access: lazyScreen(() => import('./BackOfficeMounts'), 'CashierAccessMount'),
}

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
      actions={[
        {
          label: cardText(lang, 'open_till'),
          icon: ShoppingCart,
          // Leaves this page for the sales tab, with its pos tab selected.
          onClick: () => navigation.goTab('sales', { tab: 'pos' }),
        },
      ]}
      groups={{
        rep: { label: backOfficeText(lang, 'rep'), icon: BarChart3 },
        dep: { label: backOfficeText(lang, 'dep'), icon: Landmark },
        lab: { label: backOfficeText(lang, 'lab'), icon: Tags },
        hw: { label: backOfficeText(lang, 'hw'), icon: Printer },
        set: { label: backOfficeText(lang, 'set'), icon: Settings2 },
      }}
      screens={POS_SCREENS}
    />
  )
}
