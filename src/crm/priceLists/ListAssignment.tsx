/*
 * Lets a user look for customers and give them a price list, or none. The customers are searched
 * and shown in a table, where the list is a select or, without the right to edit, plain text. A
 * choice goes up through `onAssign` and is stored by the caller; the select shows it only while
 * that call runs, then falls back to what the customer record holds. The rows may come from a
 * first batch until the whole set has arrived.
 */
import { useDeferredValue, useMemo, useState } from 'react'
import type { Customer, PriceList } from '../../foundation/backend/schema'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageBody, PageHeading } from '../../foundation/kit/screens/PageHeading'
import { inputCls } from '../../foundation/kit/theme'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { searchCustomers } from '../../foundation/records/customerMatching'
import { useLanguage } from '../../foundation/text/language'
import { priceListText } from './texts'

interface ListAssignmentProps {
  lists: PriceList[]
  customers: Customer[]
  /** The first of them, while the others are on their way. */
  firstCustomers?: Customer[]
  customersLoading?: boolean
  /** Given when they could not be read. */
  onRetryCustomers?: () => void
  canEdit: boolean
  /** False when it wasn't saved. */
  onAssign: (customer: Customer, listId: string | null) => Promise<boolean>
}

/** Which customer buys at which prices. */
export function ListAssignment(props: ListAssignmentProps) {
  const { lists, firstCustomers = [], customersLoading, onRetryCustomers, canEdit, onAssign } = props
  // A first batch with at least one customer takes the place of `customers`, and the table is told
  // that its rows are partial. An empty batch counts as none.
  const partial = firstCustomers.length > 0
  const customers = partial ? firstCustomers : props.customers
  const { t, lang } = useLanguage()
  const [query, setQuery] = useState('')
  const sought = useDeferredValue(query)
  // The box shows `query` at once, while this follows the deferred copy, so a slow search doesn't
  // hold up typing.
  const found = useMemo(() => [...searchCustomers(customers, sought)], [customers, sought])

  const columns = useMemo((): ReportColumn<Customer>[] => {
    const names = new Map(lists.map(({ id, name }) => [id, name]))
    // Gives undefined both for a customer without a list and for one whose list isn't in `lists`;
    // without edit rights that reads as a dash.
    const nameOf = ({ price_list_id }: Customer) => names.get(price_list_id ?? '')
    return [
      {
        key: 'name',
        label: priceListText(lang, 'customer'),
        strong: true,
        text: ({ name }) => name,
        // Several can have the same name, and each pays its own prices.
        render: ({ name, code, phone }) => (
          <>
            <bdi>{name}</bdi>{' '}
            <bdi dir="ltr" className="font-normal text-slate-500 text-xs">
              {code || phone}
            </bdi>
          </>
        ),
      },
      {
        key: 'price_list_id',
        label: priceListText(lang, 'list'),
        card: 'plain',
        text: nameOf,
        render: customer =>
          canEdit ? <AssignSelect customer={customer} lists={lists} onAssign={onAssign} /> : (nameOf(customer) ?? '—'),
      },
    ]
  }, [lists, canEdit, onAssign, lang])

  // The failure notice needs a way to retry, no loading under way and no customers at hand.
  // Customers already there stay visible after a failed read.
  return (
    <section className="grid grid-cols-1 gap-3">
      <PageBody>
        <PageHeading title={priceListText(lang, 'assign')} />
      </PageBody>
      {onRetryCustomers && !customersLoading && customers.length === 0 ? (
        <NotLoaded id="pl-customers" onRetry={onRetryCustomers} />
      ) : (
        <ReportTable
          id="pl-customers"
          noExport
          pageSize={20}
          columns={columns}
          rows={found}
          partial={partial}
          empty={customersLoading && customers.length === 0 ? t('ss_loading') : priceListText(lang, 'no_customers')}
          toolbar={
            <SearchBox
              testId="pl-customers-search"
              value={query}
              onChange={setQuery}
              placeholder={priceListText(lang, 'find_customer')}
            />
          }
        />
      )}
    </section>
  )
}

type AssignSelectProps = Pick<ListAssignmentProps, 'lists' | 'onAssign'> & { customer: Customer }

function AssignSelect({ customer, lists, onAssign }: AssignSelectProps) {
  const { lang } = useLanguage()
  // The choice being saved, undefined when there is none. An empty string is a choice too, that of
  // no list, hence `??` and the comparison with undefined instead of a test for truth.
  const [choosing, setChoosing] = useState<string>()
  // An id that isn't among `lists` counts as null, as the select has no option for it.
  const current = lists.some(({ id }) => id === customer.price_list_id) ? customer.price_list_id : null

  async function choose(listId: string) {
    setChoosing(listId)
    // The empty option becomes null. After a false answer nothing is announced, and clearing
    // `choosing` brings back the former list.
    if (await onAssign(customer, listId || null)) tellSaved(customer.name)
    setChoosing(undefined)
  }

  return (
    <select
      data-testid="assign-select"
      aria-label={`${priceListText(lang, 'list')}: ${customer.name}`}
      disabled={choosing !== undefined}
      value={choosing ?? current ?? ''}
      onChange={({ target }) => choose(target.value)}
      className={`${inputCls} py-1! sm:w-72`}
    >
      <option value="">{priceListText(lang, 'no_list')}</option>
      {lists.map(({ id, name }) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
    </select>
  )
}
