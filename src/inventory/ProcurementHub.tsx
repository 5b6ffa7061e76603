import { Truck, Warehouse } from 'lucide-react'
import type { InventoryItem } from '../foundation/backend/schema'
import { ModuleWorkspace, type WorkspaceBranch } from '../foundation/kit/ModuleWorkspace'
import { useNavHintTab } from '../foundation/kit/useNavHint'
import { useLanguage } from '../foundation/text/language'
import { LotsPanel } from './LotsPanel'
import { SerialsPanel } from './SerialsPanel'
import { inventoryText } from './texts'

const TABS = ['lots', 'serials'] as const

/** Purchasing and supply. So far it holds what is tracked below its items; each part of purchasing adds its tabs. */
export function ProcurementHub({ items }: { items: InventoryItem[] }) {
  const { lang } = useLanguage()
  const [tab, setTab] = useNavHintTab('scm', 'lots', TABS)
  const branches: WorkspaceBranch[] = [
    {
      key: 'wh',
      label: inventoryText(lang, 'branch_stock'),
      icon: Warehouse,
      tabs: [
        { key: 'lots', label: inventoryText(lang, 'tab_lots') },
        { key: 'serials', label: inventoryText(lang, 'tab_serials') },
      ],
    },
  ]
  return (
    <ModuleWorkspace
      testId="procurement-workspace"
      icon={Truck}
      title={inventoryText(lang, 'hub_title')}
      branches={branches}
      tab={tab}
      onTab={key => setTab(TABS.find(one => one === key) ?? 'lots')}
    >
      {tab === 'lots' ? <LotsPanel items={items} /> : <SerialsPanel items={items} />}
    </ModuleWorkspace>
  )
}
