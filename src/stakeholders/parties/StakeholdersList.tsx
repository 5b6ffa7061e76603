/*
 * Lists the stakeholders by joining three sources: the parties, the shares they hold today and the
 * figures of their accounts. The joined rows are filtered by the search and the inactive switch,
 * while the warnings about share sums are worked out before that filter, so searching doesn't
 * change them. Editing opens the form over the list. Statements don't use the listed balance but
 * read the account anew for the year so far, then print it or write it to a workbook.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Stakeholder } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { CheckField } from '../../foundation/forms/CheckField'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { useNewForm } from '../../foundation/forms/useNewForm'
import { Badge } from '../../foundation/kit/Badge'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { ListPage } from '../../foundation/lists/ListPage'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { printWhenReady } from '../../foundation/paper/printWhenReady'
import { reportSpecHtml } from '../../foundation/paper/reportHtml'
import { downloadReportXlsx } from '../../foundation/sheets/styledWorkbook'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatAmount, roundCents } from '../../foundation/text/numbers'
import { plain } from '../../foundation/text/textSearch'
import { percentText } from '../percentColumn'
import { readAccounts, readEarned } from '../reports/readAccounts'
import { plainStatementHtml, stakeholderStatementSpec } from '../reports/statements'
import { type PartyShare, partiesOn, shareSumIssues } from '../shares'
import { useAccounts, useCanEdit, useParties, useShares } from '../stakeholderTables'
import { partnerText } from '../texts'
import { STAKEHOLDER_KINDS } from '../vocabulary'
import { StakeholderEditor } from './StakeholderEditor'

interface ListedParty extends Stakeholder {
  /** What he holds today; absent for whoever takes no part. */
  held?: PartyShare
  /**
   * Opening balance plus credit less debit; below zero it is shown in red.
   */
  balance: number
  /**
   * Something is still pending on the account. It is marked beside the balance and not counted in
   * it.
   */
  waits: boolean
}

/** Everybody with a stake in the company: what each holds today and what is owed to him. */
export function StakeholdersList({ openTab }: HubScreenProps) {
  const { t, lang } = useLanguage()
  const canEdit = useCanEdit()
  const parties = useParties()
  const { rows: shares } = useShares()
  const { figures: accounts } = useAccounts()
  const [query, setQuery] = useState('')
  const [withInactive, setWithInactive] = useState(false)
  // Undefined means that no form is open, an empty object opens one for somebody new, and a party
  // opens it for him. Of that party just the id is used: the row is looked up again in the table,
  // so the form gets the stored stakeholder without the figures this list adds.
  const [edited, setEdited] = useState<{ party?: Stakeholder }>()
  const today = todayISO()
  const text = (key: Parameters<typeof partnerText>[1], values = {}) => fillTemplate(partnerText(lang, key), values)
  // Whoever can't edit hands over false in place of a way to open the form.
  useNewForm(canEdit && (() => setEdited({})))

  // Worked out for all parties, hidden ones too, because both the rows and the warnings draw on
  // it.
  const held = useMemo(() => partiesOn(parties.rows, shares, today), [parties.rows, shares, today])
  const rows = useMemo(() => {
    // Query and fields go through the same plain(), so they are compared in the same form. An
    // empty query is contained in every text, also in the empty one that replaces a missing phone,
    // and so keeps everybody.
    const wanted = plain(query.trim())
    return parties.rows
      .filter(
        ({ active, name, phone, id_no }) =>
          (active || withInactive) && [name, phone, id_no].some(value => plain(value ?? '').includes(wanted)),
      )
      .map((party): ListedParty => {
        // Somebody without an entry, or whose figures aren't there yet, is listed with a balance
        // of 0. With opening 100, credit 50, debit 30 and waiting 20 the balance is 120 and the
        // row is marked as pending.
        const account = accounts?.find(({ party_id }) => party_id === party.id)
        const { opening = 0, credit = 0, debit = 0, waiting = 0 } = account ?? {}
        return {
          ...party,
          held: held.find(entry => entry.party.id === party.id),
          waits: waiting > 0,
          balance: roundCents(opening + credit - debit),
        }
      })
  }, [parties.rows, accounts, held, query, withInactive])
  const columns = useMemo(() => partyColumns(lang), [lang])
  // Inactive parties are left out of the sums even while the switch shows them in the list.
  const issues = shareSumIssues(held.filter(({ party }) => party.active))

  // What a statement covers: the year so far.
  const range = { from: `${today.slice(0, 4)}-01-01`, to: today }
  // A function and not a value, so the report settings are read when a statement is made and not
  // when the list was drawn.
  const paper = () => ({ lang, settings: reportSettings() })
  // readAccounts takes a list of parties and answers with a list, so one party goes in and the
  // first account comes out. The party is picked from the table's rows by id, which keeps the
  // list's added fields out of the statement.
  const accountOf = async ({ id }: ListedParty) =>
    (
      await readAccounts(
        parties.rows.filter(party => party.id === id),
        shares,
        range,
      )
    )[0]

  const { loading, onRetry } = listState(parties)
  // Stands both at the top of the page and in the empty table, with its own test id and look in
  // each place. Whoever can't edit gets false, which React draws as nothing.
  const newButton = (testId: string, look: string) =>
    canEdit && (
      <button type="button" data-testid={testId} onClick={() => setEdited({})} className={look}>
        <Plus aria-hidden className="size-4" />
        {text('new_party')}
      </button>
    )
  // Retrying is offered only while there are no rows to show. The invitation to add the first
  // party depends on the table being empty, not the filtered rows, so a search without matches
  // doesn't bring it up.
  return (
    <ListPage
      id="stk-parties"
      title={text('stakeholders')}
      actions={newButton('stk-parties-new', primaryBtnCls)}
      notices={issues.map(({ code, value }) => (
        <Notice key={code} tone="warn" testId={`stk-${code}`}>
          {text(code, { value })}
        </Notice>
      ))}
      onRetry={parties.rows.length === 0 ? onRetry : undefined}
    >
      <ReportTable
        id="stk-parties"
        noExport
        columns={columns}
        rows={rows}
        toolbar={
          <>
            <SearchBox
              testId="stk-parties-search"
              value={query}
              onChange={setQuery}
              placeholder={text('search_parties')}
            />
            <CheckField
              label={text('show_inactive')}
              testId="stk-parties-inactive"
              checked={withInactive}
              onChange={setWithInactive}
            />
          </>
        }
        empty={loading && parties.rows.length === 0 ? t('ss_loading') : undefined}
        first={
          !loading &&
          parties.rows.length === 0 && { text: text('no_parties'), action: newButton('stk-first', secondaryBtnCls) }
        }
        onRowClick={canEdit ? party => setEdited({ party }) : undefined}
        rowActions={row => (
          <CrudRowActions<ListedParty>
            id="stk-parties"
            row={row}
            actions={[
              { key: 'movements', label: text('movements'), onClick: ({ id }) => openTab('ledger', id) },
              { key: 'edit', label: text('edit'), show: () => canEdit, onClick: party => setEdited({ party }) },
              {
                key: 'simple',
                label: text('simple_statement'),
                more: true,
                onClick: party =>
                  printWhenReady(async () => {
                    // Neither reading needs the other, so they run side by side. Both cover the
                    // same range, which keeps the account and the books of one statement
                    // comparable.
                    const [account, { books }] = await Promise.all([accountOf(party), readEarned(range)])
                    return plainStatementHtml(account, books, paper())
                  }),
              },
              {
                key: 'pdf',
                label: text('pdf'),
                more: true,
                // Built from the same specification as the workbook below, so a change to its
                // contents reaches both.
                onClick: party =>
                  printWhenReady(async () => reportSpecHtml(stakeholderStatementSpec(await accountOf(party), paper()))),
              },
              {
                key: 'xlsx',
                label: 'Excel',
                more: true,
                // This one doesn't go through printWhenReady, so it reports its own failures. The
                // catch stands last to cover reading the account as well as building the workbook.
                onClick: party =>
                  accountOf(party)
                    .then(account =>
                      downloadReportXlsx(stakeholderStatementSpec(account, paper()), `statement-${party.name}`),
                    )
                    .catch(tellFailure),
              },
            ]}
          />
        )}
      />
      {edited && (
        <StakeholderEditor
          party={edited.party && parties.rows.find(({ id }) => id === edited.party?.id)}
          onClose={() => setEdited(undefined)}
        />
      )}
    </ListPage>
  )
}

/**
 * Depends on the language alone, which lets the list keep the same columns while its rows change.
 */
const partyColumns = (lang: Lang): ReportColumn<ListedParty>[] => {
  const text = (key: Parameters<typeof partnerText>[1]) => partnerText(lang, key)
  const percent = (key: 'ownership' | 'profit'): ReportColumn<ListedParty> => ({
    key,
    label: text(key),
    type: 'num',
    // Null sets somebody without a share apart from one who holds 0 %. The cell stays empty for
    // the former, as render then gives nothing.
    value: ({ held }) => held?.[key] ?? null,
    render: ({ held }) => held && percentText(held[key]),
  })
  return [
    {
      key: 'name',
      label: text('name'),
      strong: true,
      text: ({ name }) => name,
      // The badge is only drawn; the column's text stays the bare name. The bdi keeps a name in
      // the other writing direction from pulling the badge out of place.
      render: ({ name, active }) => (
        <>
          <bdi>{name}</bdi> {!active && <Badge tone="none" text={text('inactive')} />}
        </>
      ),
    },
    { key: 'kind', label: text('type'), text: ({ kind }) => STAKEHOLDER_KINDS[kind][lang], card: 'plain' },
    percent('ownership'),
    percent('profit'),
    { key: 'capital', label: text('capital'), type: 'money', value: ({ held }) => held?.capital ?? null },
    {
      key: 'balance',
      label: text('balance'),
      type: 'money',
      card: 'figure',
      value: ({ balance }) => balance,
      // A pending mark warns that the figure can still change, since waiting amounts aren't in it.
      render: ({ balance, waits }) => (
        <>
          {waits && <Badge tone="warn" text={text('pending')} />}{' '}
          <span className={balance < 0 ? 'text-rose-700' : ''}>{formatAmount(balance)}</span>
        </>
      ),
    },
  ]
}
