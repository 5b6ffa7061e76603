/*
 * Lists the customers or suppliers with a search, links to reach them, and dialogs to add, view,
 * change and delete. The first rows can be shown and opened before the rest has come, but whatever
 * depends on all codes waits for the full entries. The shown rows therefore come from one list and
 * the check of codes from another. Changes go out through the functions in the props, and the list
 * follows when new entries come in. For customers, the dialog of one entry also shows figures that
 * the server works out.
 */
import { Mail, MessageCircle, Plus } from 'lucide-react'
import { useDeferredValue, useEffect, useMemo, useState } from 'react'
import type { Procedures } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { RecordLink } from '../../foundation/forms/RecordLink'
import { type RecordField, RecordModal } from '../../foundation/forms/RecordModal'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { prepareSearch, searchCustomers } from '../../foundation/records/customerMatching'
import { whatsAppLink } from '../../foundation/reference/phoneNumbers'
import { isDuplicateCode } from '../../foundation/reference/recordCodes'
import { buyerVatHint } from '../../foundation/tax/taxDataIssues'
import { type LanguageContextValue, type Translate, useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { DirectoryEntryForm, type NewEntry } from './DirectoryEntryForm'
import { DIRECTORY_KINDS, type DirectoryEntry, type DirectoryKind } from './directoryKinds'

/**
 * One array for all renders: a default of [] in the parameters would be a new one each time and
 * would run again whatever depends on the rows.
 */
const NO_ENTRIES: DirectoryEntry[] = []
const never = () => false

interface DirectoryListProps {
  kind: DirectoryKind
  entries: DirectoryEntry[]
  /** The first of them, while the others are on their way. */
  early?: DirectoryEntry[]
  loading?: boolean
  /** Reads the entries again, where they couldn't be read. */
  onRetry?: () => void
  addEntry: (entry: NewEntry) => Promise<unknown>
  /** Gets what was changed. */
  updateEntry: (id: string, changes: Partial<DirectoryEntry>) => Promise<boolean>
  /**
   * Not offered for an entry with a limit that the user may not lift.
   */
  deleteEntry: (id: string) => Promise<boolean>
  /** Whether an entry has a credit limit that the user may not lift: its name, by which that holds, stays. */
  isLimited?: (entry: DirectoryEntry) => boolean
  /** The form of a new one is open. */
  adding: boolean
  onAdding: (adding: boolean) => void
}

/** All customers, or all suppliers: to find one, reach it and keep its details. */
export function DirectoryList(props: DirectoryListProps) {
  const { kind, entries, early = NO_ENTRIES, loading, onRetry, adding, onAdding, isLimited = never } = props
  const { t, lang } = useLanguage()
  const [query, setQuery] = useState('')
  // The entry as it was when it was opened, which may be one of the early rows; undefined closes
  // the dialog.
  const [viewed, setViewed] = useState<DirectoryEntry>()

  // The box shows each letter at once, while the search may lag behind it, so that typing stays
  // smooth in a long list.
  const sought = useDeferredValue(query)
  const partial = early.length > 0
  // Early rows win as long as there are any, so the caller has to stop giving them once the
  // entries are complete.
  const held = partial ? early : entries
  // Runs after the rows were rendered, and again only when the list is another one, not at each
  // letter of a search.
  useEffect(() => {
    prepareSearch(held)
  }, [held])
  const found = useMemo(() => [...searchCustomers(held, sought)], [held, sought])
  const columns = useMemo(() => entryColumns(t), [t])
  const { title, add } = DIRECTORY_KINDS[kind]
  // Nothing is there and nothing is on its way. Together with onRetry this means a failed reading,
  // without it an empty directory that invites a first entry. While loading, none is false and
  // unread true; after a failure both are true; in an empty directory only none is true, and the
  // first code can be given.
  const none = !loading && entries.length === 0
  /** Whose codes are taken isn't known then. */
  const unread = entries.length === 0 && Boolean(loading || onRetry)

  // The dialog closes only after a successful save, so what was typed survives a failure. The
  // answer goes back to RecordModal as well. With no entry viewed there is nothing to save, which
  // counts as done.
  async function saveViewed(changes: Partial<DirectoryEntry>) {
    const saved = !viewed || (await props.updateEntry(viewed.id, changes))
    if (saved) setViewed(undefined)
    return saved
  }

  // The forms get entries and never the early rows: a code proposed from a part of them could
  // belong to a customer who hasn't come yet. For the same reason unread holds back the saving in
  // both dialogs. An entry with a limit that the user may not lift loses its deletion here and the
  // editing of its name in entryFields, since the limit is tied to the name.
  return (
    <section data-testid="crm-records" className="grid grid-cols-1 gap-3">
      {onRetry && none ? (
        <NotLoaded id="crm" onRetry={onRetry} />
      ) : (
        <ReportTable
          id="crm-records"
          title={t(title)}
          exportName={kind}
          columns={columns}
          rows={found}
          partial={partial}
          empty={loading && entries.length === 0 ? t('ss_loading') : undefined}
          first={
            none && {
              text: t('no_data_yet'),
              action: (
                <button
                  type="button"
                  data-testid="crm-first"
                  onClick={() => onAdding(true)}
                  className={secondaryBtnCls}
                >
                  <Plus aria-hidden className="size-4" />
                  {t(add)}
                </button>
              ),
            }
          }
          toolbar={
            <SearchBox testId="crm-search" value={query} onChange={setQuery} placeholder={t('search_name_tax')} />
          }
          filters={[[t('search'), query]]}
          onRowClick={setViewed}
          rowActions={entry => (
            <div className="flex items-center justify-end gap-1.5">
              <ContactLinks {...entry} />
              <CrudRowActions
                id="crm"
                row={entry}
                actions={[]}
                onEdit={() => setViewed(entry)}
                onDelete={isLimited(entry) ? undefined : () => props.deleteEntry(entry.id)}
              />
            </div>
          )}
        />
      )}
      <Modal open={adding} wide title={t(add)} onClose={() => onAdding(false)}>
        <DirectoryEntryForm kind={kind} entries={entries} unread={unread} onSave={props.addEntry} />
      </Modal>
      <RecordModal
        open={Boolean(viewed)}
        onClose={() => setViewed(undefined)}
        title={viewed?.name ?? ''}
        record={viewed}
        fields={entryFields({ t, lang }, kind, entries, viewed, Boolean(viewed && isLimited(viewed)))}
        onSave={saveViewed}
        waits={unread}
      />
    </section>
  )
}

/**
 * Stands outside the component and gets t, so that the list builds the columns again only when t
 * changes.
 */
const entryColumns = (t: Translate): ReportColumn<DirectoryEntry>[] => [
  {
    key: 'name',
    label: t('name'),
    strong: true,
    text: ({ name }) => name,
    // bdi keeps a name in one script from upsetting the order of the text around it in the other.
    render: ({ name }) => <bdi className="text-brand">{name}</bdi>,
  },
  { key: 'phone', label: t('phone'), ltr: true },
  { key: 'tax_number', label: t('tax_number'), ltr: true },
  { key: 'cr_number', label: t('zatca_cr_number'), ltr: true },
]

/**
 * A link shows only where there is something to link to; null and '' both leave it out.
 */
const ContactLinks = ({ phone, email }: Pick<DirectoryEntry, 'phone' | 'email'>) => {
  const { t } = useLanguage()
  return (
    <>
      {phone && (
        <RecordLink testId="crm-whatsapp" href={whatsAppLink(phone)} name={t('whatsapp_action')} icon={MessageCircle} />
      )}
      {email && <RecordLink testId="crm-mail" href={`mailto:${email}`} name={t('email_action')} icon={Mail} />}
    </>
  )
}

type Lifetime = Procedures['customer_lifetime_figures']['Returns']
/**
 * The figures aren't part of an entry. They are joined in the type as optional, so that a field of
 * the dialog may carry their keys.
 */
type ShownEntry = DirectoryEntry & Partial<Lifetime>

function entryFields(
  { t, lang }: Pick<LanguageContextValue, 't' | 'lang'>,
  kind: DirectoryKind,
  entries: DirectoryEntry[],
  viewed: DirectoryEntry | undefined,
  limited: boolean,
): RecordField<ShownEntry>[] {
  // The viewed entry is left out by its id, as its own code would otherwise count as taken. If
  // CUST-002 is viewed, keeping CUST-002 is fine, while CUST-001 of another entry is refused.
  const isTaken = (code: string) =>
    isDuplicateCode(
      code,
      entries.filter(({ id }) => id !== viewed?.id).map(entry => entry.code),
    )
  // A field that can only be read. The entry holds no value under this key, so format ignores its
  // first argument and takes the id, with which LifetimeFigure gets the value itself.
  const figure = (key: keyof Lifetime, label: string): RecordField<ShownEntry> => ({
    key,
    label,
    editable: false,
    format: (_, { id }) => <LifetimeFigure customer={id} figure={key} />,
  })
  // A limited customer's name can't be edited and its hint tells why. When limited is false the
  // spread adds nothing, and the name stays an ordinary required field.
  const fields: RecordField<ShownEntry>[] = [
    {
      key: 'name',
      label: t('name'),
      required: true,
      ...(limited && { editable: false, hint: () => t('limited_customer') }),
    },
    { key: 'phone', label: t('phone'), type: 'tel' },
    { key: 'email', label: t('email'), type: 'email' },
    {
      key: 'tax_number',
      label: t('tax_number'),
      hint: kind === 'customers' ? typed => buyerVatHint(typed, lang) : undefined,
    },
    { key: 'cr_number', label: t('cr_number') },
    { key: 'national_address', label: t('national_address'), full: true },
  ]
  // The code and the figures that follow are for customers only; the procedure behind the figures
  // takes a customer's id.
  if (kind === 'suppliers') return fields
  return [
    ...fields,
    {
      key: 'code',
      label: t('customer_code'),
      // Undefined means that the code is fine. The check sees the entries of the latest render, so
      // a code typed among the early rows is judged again once all have come.
      check: code => (isTaken(code) ? t('code_duplicate_error') : undefined),
    },
    figure('ltv', t('ltv_label')),
    figure('lastPurchaseDate', t('last_purchase_label')),
    figure('outstandingCredit', t('outstanding_credit_label')),
  ]
}

/** What the server works out from all that the customer ever bought. */
function LifetimeFigure({ customer, figure }: { customer: string; figure: keyof Lifetime }) {
  // Being a component of its own lets each figure use the hook, which format, a plain function,
  // couldn't safely do.
  const { figures } = useFigures('customer_lifetime_figures', { p_customer: customer })
  // Stands in as long as there are no figures, so a missing answer isn't mistaken for an amount of
  // 0.
  if (!figures) return '…'
  // A customer who never bought has no last purchase and gets a dash; the other two figures are
  // amounts and are written as money.
  return figure === 'lastPurchaseDate' ? (figures[figure] ?? '-') : SAR(figures[figure])
}
