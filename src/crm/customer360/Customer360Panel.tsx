/*
 * Lets the user choose one customer and shows his credit, debt by age, quotations and a paged log
 * of contacts and invoices. The chosen id is kept in the outer component, which mounts a separate
 * inner one for each choice. That inner one gets a page of the log and the summary from a single
 * database call, and hands the parts of the summary to the cards. Saving goes the other way: a
 * card calls a function here, which adds what the card doesn't know, passes it to the caller's
 * action and, once that reports success, asks for the data again.
 */
import { type ComponentProps, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Customer, NewRow } from '../../foundation/backend/schema'
import { useServerPage } from '../../foundation/backend/serverPages'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { ScrollArea } from '../../foundation/kit/screens/ScrollArea'
import { cardCls } from '../../foundation/kit/theme'
import { PersonInput } from '../../foundation/records/PersonInput'
import { type People, peopleFinder } from '../../foundation/records/peopleFinder'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { QUOTE_STATUS_STYLES } from '../quotations/quotations'
import { CreditProfile } from './CreditProfile'
import { FigureList } from './FigureList'
import { InteractionLog } from './InteractionLog'
import type { CustomerSummary } from './jsonColumns'

/**
 * The actions aren't used by the panel itself: it passes them on to CustomerFile untouched,
 * together with the rights that go with them.
 */
interface Customer360PanelProps extends CustomerActions {
  /** The id of the customer that the screen was opened for, or ''. */
  focus: string
  /**
   * Serves both the choice of a customer and the lookup of the chosen one, whose record here goes
   * before the one in the summary.
   */
  customers: People<Customer>
}

interface CustomerActions {
  /** False when it wasn't saved. */
  onAddActivity: (activity: NewRow<'customer_activities'>) => Promise<boolean>
  /** Null is for any amount. False when it wasn't saved. */
  onSetLimit: (id: string, limit: number | null) => Promise<boolean>
  /**
   * When this is false, the profile gets no function to save a limit with.
   */
  canEditLimit: boolean
  /** Who logs what happens. */
  actor: string
}

/** All that is known of one customer. */
export function Customer360Panel({ focus, customers, ...actions }: Customer360PanelProps) {
  const { t } = useLanguage()
  // The prop only gives the first value. A new focus while the panel stays mounted doesn't change
  // the choice.
  const [chosen, setChosen] = useState(focus)
  // The key makes React mount a new CustomerFile for another id, so the page of the log and a
  // half-typed note don't pass from one customer to the next. Such a note would be lost, which is
  // why confirmDiscard is asked first; if it returns false, the choice stays as it was. An empty
  // id shows a hint in place of the file.
  return (
    <div data-testid="c360-tab" className="grid grid-cols-1 gap-3">
      <div className="w-full sm:max-w-md">
        <PersonInput
          kind="customer"
          data-testid="c360-select"
          aria-label={t('c360_select')}
          placeholder={t('c360_select')}
          among={customers}
          value={chosen}
          onChoose={id => confirmDiscard() && setChosen(id)}
        />
      </div>
      {chosen ? (
        <CustomerFile key={chosen} id={chosen} customers={customers} {...actions} />
      ) : (
        <div className={cardCls}>
          <EmptyNote text={t('c360_pick')} />
        </div>
      )}
    </div>
  )
}

/**
 * Used for the request and for the log's pager alike; if the two differed, the pager would count
 * other pages than the server gives.
 */
const FEED_PAGE = 15

/**
 * The parameters bear the names of the database function's arguments, because the shorthand object
 * sends them under these names. Supabase returns a failure as a value, so it is thrown here to
 * reject the promise. It stands outside the component to stay the same function in every render.
 */
async function readCustomer(p_customer: string, p_limit: number, p_offset: number) {
  const { data, error } = await supabase.rpc('customer_360', { p_customer, p_limit, p_offset })
  if (error) throw error
  return data
}

interface CustomerFileProps extends CustomerActions {
  id: string
  customers: People<Customer>
}

function CustomerFile({ id, customers, onAddActivity, onSetLimit, canEditLimit, actor }: CustomerFileProps) {
  const { t } = useLanguage()
  const { rows, count, summary, error, page, setPage, retry } = useServerPage(readCustomer, id, { size: FEED_PAGE })
  // Only a missing summary leads to the loading or failure screen. While there is one, the error
  // isn't looked at. The return comes after the hooks, since React needs them called in the same
  // order each time.
  if (!summary) return error ? <NotLoaded id="c360" onRetry={retry} /> : <ScreenLoading />

  // The page changes it as soon as a limit is saved.
  const customer = peopleFinder(customers).byId(id) ?? summary.customer
  // The log knows only the type and the note. The customer, the day and the author are added after
  // the spread, so they would win over fields of the same name.
  const addActivity: ComponentProps<typeof InteractionLog>['onAdd'] = async activity => {
    const saved = await onAddActivity({
      ...activity,
      customer_id: id,
      customer_name: customer.name,
      activity_date: todayISO(),
      created_by: actor,
    })
    // Nothing is added to rows here, so the new entry can only show up by reading again. After a
    // failed save there is nothing new to read.
    if (saved) retry()
    return saved
  }
  // A customer who isn't in the list is shown from the summary, so his new limit appears only once
  // that is read again.
  async function setLimit(limit: number | null) {
    const saved = await onSetLimit(id, limit)
    if (saved) retry()
    return saved
  }

  // The profile gets balance, which goes below 0 for a customer who paid ahead, while the card of
  // ages shows the total from debt. The two needn't be equal. A count that isn't known becomes 0,
  // which keeps the pager away.
  return (
    <div className="grid grid-cols-1 items-start gap-3 lg:grid-cols-2">
      <div className="grid grid-cols-1 gap-3">
        <DashCard testId="card-c360-profile" title={t('c360_profile')}>
          <CreditProfile
            customer={customer}
            outstanding={summary.balance}
            onSetLimit={canEditLimit ? setLimit : undefined}
          />
        </DashCard>
        <DashCard testId="card-c360-aging" title={t('c360_aging')}>
          <DebtAges debt={summary.debt} />
        </DashCard>
        <DashCard testId="card-c360-quotes" title={t('qt_card')}>
          <Quotes quotes={summary.quotes} />
        </DashCard>
      </div>
      <DashCard testId="card-c360-activity" title={t('c360_activity')}>
        <InteractionLog
          entries={rows}
          count={count ?? 0}
          page={page}
          setPage={setPage}
          size={FEED_PAGE}
          onAdd={addActivity}
        />
      </DashCard>
    </div>
  )
}

/**
 * Pairs a key of debt with the key of its label, from the youngest debt to the oldest, which is
 * also the order on the screen. The const assertion keeps the keys literal, so a misspelled one
 * fails the type check.
 */
const BUCKETS = [
  ['b0_30', 'ag_b0'],
  ['b31_60', 'ag_b31'],
  ['b61_90', 'ag_b61'],
  ['b90plus', 'ag_b90'],
] as const

/**
 * A customer without debt still gets all five rows, each with 0. The total is taken from
 * outstanding and not added up from the four rows above it.
 */
function DebtAges({ debt }: Pick<CustomerSummary, 'debt'>) {
  const { t } = useLanguage()
  return (
    <FigureList
      figures={[
        ...BUCKETS.map(([key, label]) => ({ label: t(label), value: debt?.[key] ?? 0, testId: `bucket-${key}` })),
        { label: t('c360_total_out'), value: debt?.outstanding ?? 0, testId: 'c360-total-out', strong: true },
      ]}
    />
  )
}

/**
 * Keeps the order in which the quotations come. The number is isolated as left-to-right, so that
 * its parts don't change places within Arabic text.
 */
function Quotes({ quotes }: Pick<CustomerSummary, 'quotes'>) {
  const { t, lang } = useLanguage()
  if (quotes.length === 0) return <EmptyNote text={t('qt_empty')} />
  return (
    <ScrollArea className="max-h-96">
      <ul className="divide-y divide-slate-100 text-sm">
        {quotes.map(({ id, number, status, total }) => (
          <li key={id} className="flex flex-wrap items-baseline justify-between gap-x-4 py-2">
            <span className="text-slate-900">
              <bdi dir="ltr">{number}</bdi> · {QUOTE_STATUS_STYLES[status][lang]}
            </span>
            <span className="font-medium">{SAR(total)}</span>
          </li>
        ))}
      </ul>
    </ScrollArea>
  )
}
