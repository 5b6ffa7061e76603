/*
 * Draws the purchasing and supply hub from a table of lazy screens, a set of labelled groups and a
 * few shortcut buttons. The right to the purchases view, read from the workspace, decides both
 * whether the button for a new bill appears and whether the payables figures are requested. Those
 * figures supply the count of overdue bills on the payables tab. The buttons don't create anything
 * themselves; they send the user on through the workspace's navigation.
 */
import {
  ClipboardList,
  CreditCard,
  FileText,
  LayoutDashboard,
  Plus,
  Radar,
  Ship,
  Truck,
  Users,
  Warehouse,
} from 'lucide-react'
import { useFigures } from '../../foundation/backend/useFigures'
import { type HubScreens, ModuleHub } from '../../foundation/kit/screens/hub'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { procurementText } from './procurementTexts'

/** The screens of purchasing and supply. */
const PROCUREMENT_SCREENS: HubScreens<'scm'> = {
  dashboard: lazyScreen(
    () => import('../../inventory/dashboard/ProcurementDashboardMount'),
    'ProcurementDashboardMount',
  ),
  sourcing: lazyScreen(() => import('../../inventory/sourcing/SourcingMount'), 'SourcingMount'),
  orders: lazyScreen(() => import('../../inventory/purchasing/PurchaseOrdersMount'), 'PurchaseOrdersMount'),
  bills: lazyScreen(() => import('../../inventory/purchasing/PurchaseBillsMount'), 'PurchaseBillsMount'),
  match: lazyScreen(() => import('../../inventory/match/MatchMount'), 'MatchMount'),
  directory: lazyScreen(() => import('../../crm/directory/DirectoryMounts'), 'SuppliersDirectoryMount'),
  suppliers: lazyScreen(() => import('../../inventory/evaluation/SupplierEvaluationMount'), 'SupplierEvaluationMount'),
  transfers: lazyScreen(() => import('../../inventory/transfers/TransfersMount'), 'TransfersMount'),
  stock: lazyScreen(() => import('../../inventory/stockMatrix/StockMounts'), 'StockByWarehouseMount'),
  reorder: lazyScreen(() => import('../../inventory/stockMatrix/StockMounts'), 'ReorderMount'),
  stocktake: lazyScreen(() => import('../../inventory/stocktakes/StocktakeMount'), 'StocktakeMount'),
  receipts: lazyScreen(() => import('../../inventory/inspections/ReceiptInspectionMount'), 'ReceiptInspectionMount'),
  preturns: lazyScreen(() => import('../../inventory/returns/PurchaseReturnsMount'), 'PurchaseReturnsMount'),
  lots: lazyScreen(() => import('../../inventory/LotsMount'), 'LotsMount'),
  serials: lazyScreen(() => import('../../inventory/SerialsMount'), 'SerialsMount'),
  tower: lazyScreen(() => import('../../inventory/planning/PlanningMounts'), 'ControlTowerMount'),
  replenish: lazyScreen(() => import('../../inventory/planning/PlanningMounts'), 'ReplenishmentMount'),
  abc: lazyScreen(() => import('../../inventory/planning/PlanningMounts'), 'AbcMount'),
  perf: lazyScreen(() => import('../../inventory/planning/PlanningMounts'), 'DeliveryPerformanceMount'),
  shipments: lazyScreen(() => import('../../inventory/shipping/ShipmentsMount'), 'ShipmentsMount'),
  payables: lazyScreen(() => import('../../inventory/payables/PayablesMount'), 'PayablesMount'),
  reports: lazyScreen(() => import('../../crm/report/TradeReportMounts'), 'ProcurementReportMount'),
}

/** Purchasing and supply, from the need to the payment. */
export function ProcurementHub() {
  const { lang } = useLanguage()
  const { access, navigation } = useWorkspace()
  // The scm view alone doesn't give the right to bills. Someone who has scm but not purchases
  // still gets the hub, with two buttons where others have three.
  const pays = access.views.includes('purchases')
  // The hook must be called on every render, so the right is expressed by its argument, null or an
  // empty object, and not by leaving out the call.
  const payables = useFigures('payables', pays ? {} : null)
  // The spread of an empty array adds nothing, which keeps the bill button out of the list without
  // leaving a hole in it. The groups give each branch its label and icon under a short key;
  // ONLY_TABS in the test repeats some of these keys, so renaming one means changing both. The
  // overdue count is undefined while there are no figures, which is different from a known count
  // of 0.
  return (
    <ModuleHub
      view="scm"
      testId="procurement-workspace"
      icon={Truck}
      title={procurementText(lang, 'title')}
      subtitle={procurementText(lang, 'subtitle')}
      actions={[
        {
          label: procurementText(lang, 'new_order'),
          icon: Plus,
          // Goes to the orders tab of this same hub. No openForm is passed, so the button asks for
          // the list and not for an empty form, whatever its label says.
          onClick: () => navigation.goTab('scm', { tab: 'orders' }),
        },
        { label: procurementText(lang, 'request'), onClick: () => navigation.goTab('scm', { tab: 'sourcing' }) },
        ...(pays
          ? [
              {
                label: procurementText(lang, 'new_bill'),
                // Leads to the purchases view and not to the bills tab of this hub, with openForm
                // to ask for the form at once. That is why the button depends on the right to
                // purchases.
                onClick: () => navigation.goTo('purchases', { openForm: true }),
              },
            ]
          : []),
      ]}
      groups={{
        over: { label: procurementText(lang, 'over'), icon: LayoutDashboard },
        src: { label: procurementText(lang, 'src'), icon: ClipboardList },
        sup: { label: procurementText(lang, 'sup'), icon: Users },
        wh: { label: procurementText(lang, 'wh'), icon: Warehouse },
        plan: { label: procurementText(lang, 'plan'), icon: Radar },
        log: { label: procurementText(lang, 'log'), icon: Ship },
        pay: { label: procurementText(lang, 'pay'), icon: CreditCard },
        rep: { label: procurementText(lang, 'rep'), icon: FileText },
      }}
      screens={PROCUREMENT_SCREENS}
      waiting={{ payables: payables.figures?.totals.overdueBills }}
    />
  )
}
