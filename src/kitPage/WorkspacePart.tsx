/*
 * Shows a module's workspace twice: one with actions, branches, badges and working tabs, and one
 * as a pilot with a single fixed tab. The open tab of the first comes from the navigation hint
 * hook, and both the tab bar and the new invoice action change it through the same setter. The
 * body prints the key of the open tab, which makes each change visible.
 */
import { ChartLine, FileInput, FileText, Plus, ShoppingBag, Utensils } from 'lucide-react'
import { EmptyState } from '../foundation/kit/notices/EmptyState'
import { ModuleWorkspace } from '../foundation/kit/screens/ModuleWorkspace'
import { setNavHint } from '../foundation/kit/screens/navHints'
import { useNavHintTab } from '../foundation/kit/screens/useNavHint'
import { cardCls, secondaryBtnCls } from '../foundation/kit/theme'
import { useSay } from './useSay'

/**
 * Holds the same six keys as the tabs inside the branches below. A tab added to a branch belongs
 * here too, since the hook is given this list as the tabs of the workspace.
 */
const TABS = ['dashboard', 'quotes', 'orders', 'invoices', 'notes', 'reports']

/**
 * The hook and the button in the body share the name `kit`: the button leaves a hint for the notes
 * tab under it instead of calling `setTab`, as another screen would. Badges of 4 and 0 show a
 * count beside an empty one.
 */
export function WorkspacePart() {
  const [tab, setTab] = useNavHintTab('kit', 'orders', TABS)
  const say = useSay()
  return (
    <>
      <ModuleWorkspace
        testId="kit-ws"
        icon={ShoppingBag}
        title={say('المبيعات', 'Sales')}
        subtitle={say('من عرض السعر إلى التحصيل', 'From the quote to the payment')}
        actions={[
          { label: say('فاتورة جديدة', 'New invoice'), icon: Plus, onClick: () => setTab('invoices') },
          { label: say('استيراد', 'Import'), icon: FileInput, onClick: () => {} },
        ]}
        tab={tab}
        onTab={setTab}
        branches={[
          { key: 'home', label: say('اللوحة', 'Overview'), icon: ChartLine, tabs: [{ key: 'dashboard', label: '' }] },
          {
            key: 'docs',
            label: say('المستندات', 'Documents'),
            icon: FileText,
            tabs: [
              { key: 'quotes', label: say('عروض الأسعار', 'Quotes') },
              { key: 'orders', label: say('أوامر البيع', 'Sales orders'), badge: 4 },
              { key: 'invoices', label: say('الفواتير', 'Invoices') },
              { key: 'notes', label: say('الإشعارات الدائنة والمدينة', 'Credit and debit notes'), badge: 0 },
            ],
          },
          { key: 'reports', label: say('التقارير', 'Reports'), tabs: [{ key: 'reports', label: '' }] },
        ]}
      >
        <div className={cardCls}>
          <EmptyState text={tab} />
          <p className="pb-4 text-center">
            <button
              type="button"
              data-testid="kit-hint"
              className={secondaryBtnCls}
              onClick={() => setNavHint('kit', { tab: 'notes' })}
            >
              {say('فتح الإشعارات من شاشة أخرى', 'Open the notes from elsewhere')}
            </button>
          </p>
        </div>
      </ModuleWorkspace>
      <ModuleWorkspace
        testId="kit-pilot"
        icon={Utensils}
        title={say('المطاعم', 'Restaurants')}
        tab="tables"
        onTab={() => {}}
        pilot="restaurant"
        branches={[{ key: 'all', label: '', tabs: [{ key: 'tables', label: '' }] }]}
      >
        <EmptyState text={say('الطاولات', 'Tables')} />
      </ModuleWorkspace>
    </>
  )
}
