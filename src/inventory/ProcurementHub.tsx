import { Truck, Warehouse } from 'lucide-react'
import type { InventoryItem } from '../foundation/backend/schema'
import { ModuleWorkspace, type WorkspaceBranch } from '../foundation/kit/ModuleWorkspace'
import { useNavHintTab } from '../foundation/kit/useNavHint'
import { useLanguage } from '../foundation/text/language'
import { LotsPanel } from './LotsPanel'
import { SerialsPanel } from './SerialsPanel'

const TABS = ['lots', 'serials'] as const

/** Purchasing and supply. So far it holds what is tracked below its items; each part of purchasing adds its tabs. */
export function ProcurementHub({ items }: { items: InventoryItem[] }) {
  const { lang } = useLanguage()
  const [tab, setTab] = useNavHintTab('scm', 'lots', TABS)
  const text = (ar: string, en: string) => (lang === 'en' ? en : ar)
  const branches: WorkspaceBranch[] = [
    {
      key: 'wh',
      label: text('الاستلام والمخزون', 'Receiving & stock'),
      icon: Warehouse,
      tabs: [
        { key: 'lots', label: text('الدفعات والصلاحية', 'Lots & expiry') },
        { key: 'serials', label: text('الأرقام التسلسلية', 'Serial numbers') },
      ],
    },
  ]
  return (
    <ModuleWorkspace
      testId="procurement-workspace"
      icon={Truck}
      title={text('إدارة المشتريات والتوريد', 'Procurement & supply')}
      branches={branches}
      tab={tab}
      onTab={key => setTab(TABS.find(one => one === key) ?? 'lots')}
    >
      {tab === 'lots' ? <LotsPanel items={items} /> : <SerialsPanel items={items} />}
    </ModuleWorkspace>
  )
}
