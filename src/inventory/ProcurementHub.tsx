/*
 * Lays out the purchasing workspace as groups of tabs and leaves the drawing to ModuleHub. Each
 * tab names its group by key, and those with a Screen load it lazily, so opening the workspace
 * doesn't fetch the code of each screen up front. The only data read here is the number of overdue
 * bills, which becomes the badge of the payables tab.
 */
import {
  ClipboardList,
  CreditCard,
  FileText,
  LayoutDashboard,
  Radar,
  Ship,
  Truck,
  Users,
  Warehouse,
} from 'lucide-react'
import { useFigures } from '../foundation/backend/useFigures'
import { ModuleHub } from '../foundation/kit/hub'
import { lazyScreen } from '../foundation/kit/lazyScreen'
import { useLanguage } from '../foundation/text/language'
import { procurementText } from './procurementTexts'

/**
 * LotsMount is a named export, so the second argument says which export of the loaded module is
 * the screen. Path and name have to change together when a mount is renamed. These constants stand
 * outside the component because a lazy component created during a render would be a new type each
 * time and lose its state.
 */
const LotsMount = lazyScreen(() => import('./LotsMount'), 'LotsMount')
const MatchMount = lazyScreen(() => import('./match/MatchMount'), 'MatchMount')
/**
 * Its tab carries the overdue badge and lists the 'purchases' view, as do the tabs for bills and
 * reports, except that those have no badge.
 */
const PayablesMount = lazyScreen(() => import('./payables/PayablesMount'), 'PayablesMount')
/**
 * Shown under the tab key 'bills', while the view that its tab names is 'purchases'; the two
 * strings serve different purposes and aren't interchangeable.
 */
const PurchaseBillsMount = lazyScreen(() => import('./purchasing/PurchaseBillsMount'), 'PurchaseBillsMount')
/**
 * Stands behind the key 'orders'. ProcurementDashboard passes 'orders', 'sourcing' and 'payables'
 * to its onTab, so renaming one of these tab keys means changing it there too.
 */
const PurchaseOrdersMount = lazyScreen(() => import('./purchasing/PurchaseOrdersMount'), 'PurchaseOrdersMount')
const SerialsMount = lazyScreen(() => import('./SerialsMount'), 'SerialsMount')
/**
 * Used directly as a tab screen, without a mount of its own, under the key 'directory' in the
 * supplier group.
 */
const SupplierPerformanceMatrix = lazyScreen(
  () => import('./payables/SupplierPerformanceMatrix'),
  'SupplierPerformanceMatrix',
)
const SourcingMount = lazyScreen(() => import('./sourcing/SourcingMount'), 'SourcingMount')

/** Purchasing and supply, from the need to the payment. */
export function ProcurementHub() {
  // procurementText is handed on as a function as well, so the group and tab labels below are keys
  // such as 'over' or 'lots', not finished texts.
  const { lang } = useLanguage()
  // Undefined until the payables figures have arrived, so the hub can be drawn at once and the
  // badge filled in later.
  const overdue = useFigures('payables', {}).figures?.totals.overdueBills
  return (
    <ModuleHub
      view="scm"
      testId="procurement-workspace"
      icon={Truck}
      title={procurementText(lang, 'title')}
      subtitle={procurementText(lang, 'subtitle')}
      text={procurementText}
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
      tabs={[
        { key: 'dashboard', group: 'over', label: 'dashboard' },
        { key: 'sourcing', group: 'src', label: 'sourcing', Screen: SourcingMount },
        { key: 'orders', group: 'src', label: 'orders', Screen: PurchaseOrdersMount },
        { key: 'bills', group: 'src', label: 'bills', views: ['purchases'], Screen: PurchaseBillsMount },
        { key: 'match', group: 'src', label: 'match', Screen: MatchMount },
        { key: 'directory', group: 'sup', label: 'directory', Screen: SupplierPerformanceMatrix },
        { key: 'suppliers', group: 'sup', label: 'suppliers' },
        { key: 'transfers', group: 'wh', label: 'transfers' },
        { key: 'stock', group: 'wh', label: 'stock' },
        { key: 'reorder', group: 'wh', label: 'reorder' },
        { key: 'stocktake', group: 'wh', label: 'stocktake' },
        { key: 'receipts', group: 'wh', label: 'receipts' },
        { key: 'preturns', group: 'wh', label: 'preturns' },
        { key: 'lots', group: 'wh', label: 'lots', Screen: LotsMount },
        { key: 'serials', group: 'wh', label: 'serials', Screen: SerialsMount },
        { key: 'tower', group: 'plan', label: 'tower' },
        { key: 'replenish', group: 'plan', label: 'replenish' },
        { key: 'abc', group: 'plan', label: 'abc' },
        { key: 'perf', group: 'plan', label: 'perf' },
        { key: 'shipments', group: 'log', label: 'shipments' },
        {
          key: 'payables',
          group: 'pay',
          label: 'payables',
          views: ['purchases'],
          badge: overdue,
          Screen: PayablesMount,
        },
        { key: 'reports', group: 'rep', label: 'reports', views: ['purchases'] },
      ]}
    />
  )
}
