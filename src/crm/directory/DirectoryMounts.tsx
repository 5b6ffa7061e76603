/*
 * Shows the customer or supplier side of the business as a row of tabs with one screen below. Both
 * exported mounts render the same component and differ only in the modes they pass. The chosen
 * mode decides which screen mounts and whether a button for adding appears in the header. That
 * button only sets a flag; the flag and its setter go down to the deals or the directory list.
 */
import { Plus } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { Segments } from '../../foundation/kit/Segments'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { DirectoryList } from './DirectoryList'
import { DIRECTORY_KINDS } from './directoryKinds'

const DebtAgingMount = lazyScreen(() => import('../../accounting/debtAging/DebtAgingMount'), 'DebtAgingMount')
const DealsMount = lazyScreen(() => import('../deals/DealsMount'), 'DealsMount')
const SupplierPerformanceMatrix = lazyScreen(
  () => import('../../inventory/payables/SupplierPerformanceMatrix'),
  'SupplierPerformanceMatrix',
)

type DirectoryMode = 'pipeline' | 'customers' | 'suppliers' | 'vendor_matrix'

export const CustomersMount = () => <CustomersDirectory modes={['pipeline', 'customers']} />

export const SuppliersDirectoryMount = () => <CustomersDirectory modes={['suppliers', 'vendor_matrix']} />

/** Whom the company sells to and buys from, and how that goes. */
function CustomersDirectory({ modes }: { modes: DirectoryMode[] }) {
  const { t } = useLanguage()
  // The first mode given is the one that opens. It is read on the first render alone, so the new
  // array that the mounts pass on each render doesn't reset the tab.
  const [mode, setMode] = useState(modes[0])
  const [adding, setAdding] = useState(false)
  // Only these two modes have an entry in DIRECTORY_KINDS. In 'suppliers' the button reads
  // 'new_supplier'; in 'vendor_matrix' both kind and add are undefined, so neither button nor list
  // shows.
  const kind = mode === 'customers' || mode === 'suppliers' ? mode : undefined
  const add = mode === 'pipeline' ? 'new_deal' : kind && DIRECTORY_KINDS[kind].add
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Segments
          options={modes.map(key => ({ key, label: t(`${key}_tab`) }))}
          selected={mode}
          onSelect={setMode}
          testId="crm-mode"
        />
        {add && (
          <button type="button" data-testid="crm-new" onClick={() => setAdding(true)} className={primaryBtnCls}>
            <Plus aria-hidden className="size-4" />
            {t(add)}
          </button>
        )}
      </div>
      {kind && <DirectoryOf key={kind} kind={kind} adding={adding} onAdding={setAdding} />}
      {mode === 'customers' && <DebtAgingMount />}
      {mode === 'pipeline' && <DealsMount adding={adding} onAdding={setAdding} />}
      {mode === 'vendor_matrix' && <SupplierPerformanceMatrix />}
    </div>
  )
}

/**
 * Taken from the list's own props, so the types can't drift apart. The rest of what the list needs
 * is supplied below.
 */
type DirectoryOfProps = Pick<ComponentProps<typeof DirectoryList>, 'kind' | 'adding' | 'onAdding'>

function DirectoryOf(props: DirectoryOfProps) {
  const { access } = useWorkspace()
  // The caller keys this component by kind, so another kind mounts a new instance and the hook
  // sees the same table name for as long as it lives.
  const source = useSharedTable(props.kind)
  // Without finance among the approvals, an entry counts as limited once its credit limit is a
  // number, 0 included. A null or absent limit doesn't count.
  const isFinance = access.approvals.includes('finance')
  return (
    <DirectoryList
      {...props}
      entries={source.rows}
      early={source.early}
      {...listState(source)}
      addEntry={source.insertRow}
      updateEntry={source.updateRow}
      deleteEntry={source.deleteRow}
      isLimited={({ credit_limit }) => !isFinance && typeof credit_limit === 'number'}
    />
  )
}
