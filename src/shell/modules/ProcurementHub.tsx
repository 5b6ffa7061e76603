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
import { type GroupedTab, ModuleHub } from '../../foundation/kit/hub'
import { lazyScreen } from '../../foundation/kit/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { procurementText } from '../../inventory/procurementTexts'

const StocktakeMount = lazyScreen(() => import('../../inventory/stocktakes/StocktakeMount'), 'StocktakeMount')
const TransfersMount = lazyScreen(() => import('../../inventory/transfers/TransfersMount'), 'TransfersMount')
const ReceiptInspectionMount = lazyScreen(
  () => import('../../inventory/inspections/ReceiptInspectionMount'),
  'ReceiptInspectionMount',
)
const PurchaseReturnsMount = lazyScreen(
  () => import('../../inventory/returns/PurchaseReturnsMount'),
  'PurchaseReturnsMount',
)
const ShipmentsMount = lazyScreen(() => import('../../inventory/shipping/ShipmentsMount'), 'ShipmentsMount')
const ControlTowerMount = lazyScreen(() => import('../../inventory/planning/PlanningMounts'), 'ControlTowerMount')
const ReplenishmentMount = lazyScreen(() => import('../../inventory/planning/PlanningMounts'), 'ReplenishmentMount')
const AbcMount = lazyScreen(() => import('../../inventory/planning/PlanningMounts'), 'AbcMount')
const DeliveryPerformanceMount = lazyScreen(
  () => import('../../inventory/planning/PlanningMounts'),
  'DeliveryPerformanceMount',
)
const ProcurementDashboardMount = lazyScreen(
  () => import('../../inventory/dashboard/ProcurementDashboardMount'),
  'ProcurementDashboardMount',
)
const ProcurementReportMount = lazyScreen(() => import('../../crm/report/TradeReportMounts'), 'ProcurementReportMount')
const SupplierEvaluationMount = lazyScreen(
  () => import('../../inventory/evaluation/SupplierEvaluationMount'),
  'SupplierEvaluationMount',
)
const StockByWarehouseMount = lazyScreen(
  () => import('../../inventory/stockMatrix/StockMounts'),
  'StockByWarehouseMount',
)
const ReorderMount = lazyScreen(() => import('../../inventory/stockMatrix/StockMounts'), 'ReorderMount')
const LotsMount = lazyScreen(() => import('../../inventory/LotsMount'), 'LotsMount')
const MatchMount = lazyScreen(() => import('../../inventory/match/MatchMount'), 'MatchMount')
const PayablesMount = lazyScreen(() => import('../../inventory/payables/PayablesMount'), 'PayablesMount')
const PurchaseBillsMount = lazyScreen(
  () => import('../../inventory/purchasing/PurchaseBillsMount'),
  'PurchaseBillsMount',
)
const PurchaseOrdersMount = lazyScreen(
  () => import('../../inventory/purchasing/PurchaseOrdersMount'),
  'PurchaseOrdersMount',
)
const SerialsMount = lazyScreen(() => import('../../inventory/SerialsMount'), 'SerialsMount')
const SuppliersDirectoryMount = lazyScreen(
  () => import('../../crm/directory/DirectoryMounts'),
  'SuppliersDirectoryMount',
)
const SourcingMount = lazyScreen(() => import('../../inventory/sourcing/SourcingMount'), 'SourcingMount')

/** The screens of purchasing and supply. */
export const PROCUREMENT_TABS: GroupedTab<
  Parameters<typeof procurementText>[1],
  'over' | 'src' | 'sup' | 'wh' | 'plan' | 'log' | 'pay' | 'rep'
>[] = [
  { key: 'dashboard', group: 'over', label: 'dashboard', Screen: ProcurementDashboardMount },
  { key: 'sourcing', group: 'src', label: 'sourcing', Screen: SourcingMount },
  { key: 'orders', group: 'src', label: 'orders', Screen: PurchaseOrdersMount },
  { key: 'bills', group: 'src', label: 'bills', views: ['purchases'], Screen: PurchaseBillsMount },
  { key: 'match', group: 'src', label: 'match', Screen: MatchMount },
  { key: 'directory', group: 'sup', label: 'directory', Screen: SuppliersDirectoryMount },
  { key: 'suppliers', group: 'sup', label: 'suppliers', Screen: SupplierEvaluationMount },
  { key: 'transfers', group: 'wh', label: 'transfers', Screen: TransfersMount },
  { key: 'stock', group: 'wh', label: 'stock', Screen: StockByWarehouseMount },
  { key: 'reorder', group: 'wh', label: 'reorder', Screen: ReorderMount },
  { key: 'stocktake', group: 'wh', label: 'stocktake', Screen: StocktakeMount },
  { key: 'receipts', group: 'wh', label: 'receipts', Screen: ReceiptInspectionMount },
  { key: 'preturns', group: 'wh', label: 'preturns', Screen: PurchaseReturnsMount },
  { key: 'lots', group: 'wh', label: 'lots', Screen: LotsMount },
  { key: 'serials', group: 'wh', label: 'serials', Screen: SerialsMount },
  { key: 'tower', group: 'plan', label: 'tower', Screen: ControlTowerMount },
  { key: 'replenish', group: 'plan', label: 'replenish', Screen: ReplenishmentMount },
  { key: 'abc', group: 'plan', label: 'abc', Screen: AbcMount },
  { key: 'perf', group: 'plan', label: 'perf', Screen: DeliveryPerformanceMount },
  { key: 'shipments', group: 'log', label: 'shipments', Screen: ShipmentsMount },
  { key: 'payables', group: 'pay', label: 'payables', views: ['purchases'], Screen: PayablesMount },
  { key: 'reports', group: 'rep', label: 'reports', views: ['purchases'], Screen: ProcurementReportMount },
]

/** Purchasing and supply, from the need to the payment. */
export function ProcurementHub() {
  const { lang } = useLanguage()
  const { access, navigation } = useWorkspace()
  const pays = access.views.includes('purchases')
  const payables = useFigures('payables', pays ? {} : null)
  return (
    <ModuleHub
      view="scm"
      testId="procurement-workspace"
      icon={Truck}
      title={procurementText(lang, 'title')}
      subtitle={procurementText(lang, 'subtitle')}
      text={procurementText}
      actions={[
        {
          label: procurementText(lang, 'new_order'),
          icon: Plus,
          onClick: () => navigation.goTab('scm', { tab: 'orders' }),
        },
        { label: procurementText(lang, 'request'), onClick: () => navigation.goTab('scm', { tab: 'sourcing' }) },
        ...(pays
          ? [
              {
                label: procurementText(lang, 'new_bill'),
                onClick: () => navigation.goTo('purchases', { openForm: true }),
              },
            ]
          : []),
      ]}
      groups={[
        { key: 'over', label: 'over', icon: LayoutDashboard },
        { key: 'src', label: 'src', icon: ClipboardList },
        { key: 'sup', label: 'sup', icon: Users },
        { key: 'wh', label: 'wh', icon: Warehouse },
        { key: 'plan', label: 'plan', icon: Radar },
        { key: 'log', label: 'log', icon: Ship },
        { key: 'pay', label: 'pay', icon: CreditCard },
        { key: 'rep', label: 'rep', icon: FileText },
      ]}
      tabs={PROCUREMENT_TABS}
      waiting={{ payables: payables.figures?.totals.overdueBills }}
    />
  )
}
