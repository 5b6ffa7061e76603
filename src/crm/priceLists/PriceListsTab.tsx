/*
 * Puts two things on one page: a table of price lists with a dialog for writing them, and below it
 * the table that assigns lists to customers. Data comes in through props and changes go out
 * through callbacks, so the one thing remembered here is which list the dialog has open. Row
 * clicks, the button for a new list and the edit action set that state, and the dialog's form is
 * filled from it. If the database isn't ready, a notice takes the place of both.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Customer, PriceList } from '../../foundation/backend/schema'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { priceListState } from '../../foundation/reference/priceLists'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt } from '../../foundation/text/numbers'
import type { Items } from '../../inventory/itemSearch'
import { ListAssignment } from './ListAssignment'
import { PriceListForm, type PriceListValues } from './PriceListForm'
import { priceListText } from './texts'

interface PriceListsTabProps {
  lists: PriceList[]
  loading?: boolean
  /** Given when they could not be read. */
  onRetry?: () => void
  customers: Customer[]
  /**
   * Passed on to `ListAssignment`, which shows them in place of `customers` while there are any.
   */
  firstCustomers?: Customer[]
  customersLoading?: boolean
  /** Given when they could not be read. */
  onRetryCustomers?: () => void
  inventory: Items
  /** The database has the table. */
  planReady: boolean
  canEdit: boolean
  // All three answer false or null when nothing was saved.
  onSaveList: (list: PriceList | undefined, values: PriceListValues) => Promise<unknown>
  onDeleteList: (list: PriceList) => Promise<boolean>
  onAssign: (customer: Customer, listId: string | null) => Promise<boolean>
}

/** Special prices, and the customers who buy at them. */
export function PriceListsTab(props: PriceListsTabProps) {
  const { lists, loading, onRetry, inventory, planReady, canEdit, onSaveList, onDeleteList } = props
  const { t, lang } = useLanguage()
  // Undefined is a closed dialog, `{}` a new list and `{ list }` the one being edited, which is
  // why `open` tests `form` itself and not `form.list`.
  const [form, setForm] = useState<{ list?: PriceList }>()
  const columns = useMemo(() => listColumns(lang), [lang])

  // Has to stay below the hooks, which React needs called in the same order at every render.
  if (!planReady) {
    return (
      <Notice missing tone="warn" testId="pricelists-off">
        {fillTemplate(priceListText(lang, 'not_ready'), { file: ltr('20261013290000') })}
      </Notice>
    )
  }

  // Without `canEdit` the button, the row click and the row actions all drop out. A failed read
  // shows its notice only while there are no lists, so rows already at hand stay. `ListAssignment`
  // gets the same props and takes what it needs from them.
  return (
    <div className="grid grid-cols-1 gap-6">
      <section className="grid grid-cols-1 gap-3">
        <PageHeading
          title={priceListText(lang, 'lists')}
          subtitle={priceListText(lang, 'lists_hint')}
          actions={
            canEdit && (
              <button type="button" data-testid="pl-new" onClick={() => setForm({})} className={primaryBtnCls}>
                <Plus aria-hidden className="size-4" />
                {priceListText(lang, 'new_list')}
              </button>
            )
          }
        />
        {onRetry && !loading && lists.length === 0 ? (
          <NotLoaded id="pl" onRetry={onRetry} />
        ) : (
          <ReportTable
            id="pl"
            noExport
            pageSize={20}
            columns={columns}
            rows={lists}
            empty={loading && lists.length === 0 ? t('ss_loading') : priceListText(lang, 'none')}
            onRowClick={canEdit ? list => setForm({ list }) : undefined}
            rowActions={
              canEdit
                ? list => (
                    <CrudRowActions
                      id="pl"
                      row={list}
                      actions={[{ key: 'edit', label: priceListText(lang, 'edit'), onClick: (_, { edit }) => edit() }]}
                      onEdit={() => setForm({ list })}
                      onDelete={onDeleteList}
                    />
                  )
                : undefined
            }
          />
        )}
      </section>
      <ListAssignment {...props} />

      <Modal
        open={form !== undefined}
        wide
        title={priceListText(lang, form?.list ? 'edit' : 'new_list')}
        onClose={() => setForm(undefined)}
      >
        <PriceListForm initial={form?.list} inventory={inventory} onSave={values => onSaveList(form?.list, values)} />
      </Modal>
    </div>
  )
}

/**
 * Cuts the time off a stored date; a missing date gives a dash.
 */
const day = (date: string | null): string => date?.slice(0, 10) ?? '—'

/**
 * Needs a tone for each state that `priceListState` can give, as the badge looks it up by that
 * name.
 */
const STATE_TONES = { active: 'good', inactive: 'off', ahead: 'none', ended: 'warn' } as const

const listColumns = (lang: Lang): ReportColumn<PriceList>[] => [
  { key: 'name', label: priceListText(lang, 'name'), strong: true },
  {
    key: 'items',
    label: priceListText(lang, 'items'),
    card: 'plain',
    text: ({ items }) => fillCounts(priceListText(lang, 'items_count'), { n: formatInt(items.length) }),
  },
  {
    key: 'valid_from',
    label: priceListText(lang, 'period'),
    ltr: true,
    card: 'plain',
    // A list with no start that ends on 2020-01-31 reads '— → 2020-01-31'.
    text: ({ valid_from, valid_to }) => `${day(valid_from)} → ${day(valid_to)}`,
  },
  {
    key: 'active',
    label: priceListText(lang, 'status'),
    card: 'figure',
    // Works the state out against today's date at the time of drawing, so it can differ from the
    // stored `active`: an active list whose end has passed reads as ended.
    text: list => priceListText(lang, priceListState(list, todayISO())),
    render: list => {
      // The same call as in `text`, so that the badge and the plain text agree.
      const state = priceListState(list, todayISO())
      return <Badge tone={STATE_TONES[state]} text={priceListText(lang, state)} />
    },
  },
]
