import { Download } from 'lucide-react'
import { useMemo, useState } from 'react'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyCard } from '../../foundation/kit/notices/EmptyState'
import { Segments } from '../../foundation/kit/Segments'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { PeriodFields } from '../../foundation/lists/filters/PeriodFields'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { downloadFile } from '../../foundation/sheets/download'
import { useStore } from '../../foundation/store'
import { diffDays, riyadhDate, todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { percentColumn } from '../percentColumn'
import { useCanEdit } from '../stakeholderTables'
import { movementName } from '../vocabulary'
import { buildGroupView, type GroupCompany, type GroupPartner, type GroupPerson, groupCsv } from './buildGroupView'
import { LINK_STATUSES } from './links'
import { linkText } from './texts'

/** After so many days without news somebody should ask for some. */
const STALE_DAYS = 35

/** The holding's picture of its subsidiaries, out of what their links copied. */
export function GroupView() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit()
  const company = useStore(tenantContext, ({ id }) => id)
  const links = useOptionalTenantTable('stk_links', { tenantScope: false })
  const people = useOptionalTenantTable('stk_mirror_people')
  const [range, setRange] = useState({ from: '', to: '' })
  const [view, setView] = useState<'persons' | 'companies'>('persons')
  const [opened, setOpened] = useState<string>()
  const [renamed, setRenamed] = useState<GroupPartner>()
  const today = todayISO()
  const { figures, failed, retry } = useFigures('stk_group', { p_from: range.from || null, p_to: range.to || null })
  const text = (key: Parameters<typeof linkText>[1]) => linkText(lang, key)

  const group = useMemo(() => {
    const own = links.rows.filter(({ holding_tenant }) => holding_tenant === company)
    return figures && buildGroupView(figures, own, people.rows, today)
  }, [figures, links.rows, people.rows, company, today])
  const columns = useMemo(() => companyColumns(lang, today), [lang, today])
  const personsColumns = useMemo(() => personColumns(lang), [lang])

  if (failed || (!links.connected && links.rows.length === 0)) {
    return (
      <ListPage
        id="stk-group"
        onRetry={() => {
          retry()
          links.refresh()
        }}
      >
        {null}
      </ListPage>
    )
  }
  if (!group || (links.loading && links.rows.length === 0)) return <ScreenLoading />
  if (group.companies.length === 0) return <EmptyCard text={text('no_companies')} />

  const { totals } = group
  const figure = (id: string, key: 'revenue' | 'expenses' | 'net_profit' | 'losses', amount: number) => ({
    id,
    label: text(key),
    value: SAR(amount),
    warn: amount < 0,
  })
  const heads = (
    ['person', 'company', 'ownership_pct', 'profit_pct', 'profit_share', 'withdrawals', 'balance'] as const
  ).map(text)
  const toolbar = (
    <>
      <PeriodFields id="stk-group" period={range} onChange={setRange} />
      <Segments
        testId="stk-group-view"
        selected={view}
        onSelect={setView}
        options={[
          { key: 'persons', label: text('by_person') },
          { key: 'companies', label: text('by_company') },
        ]}
      />
    </>
  )
  const csv = (
    <button
      type="button"
      data-testid="stk-group-csv"
      onClick={() => downloadFile(groupCsv(group.persons, heads), 'text/csv;charset=utf-8', `group-${today}.csv`)}
      className={secondaryBtnCls}
    >
      <Download aria-hidden className="size-4" />
      CSV
    </button>
  )
  const person = group.persons.find(({ key }) => key === opened)

  return (
    <ListPage
      id="stk-group"
      figures={
        <FigureRow
          items={[
            figure('revenue', 'revenue', totals.revenue),
            figure('expenses', 'expenses', totals.expenses),
            figure('profit', 'net_profit', totals.profit),
            figure('loss', 'losses', totals.loss),
          ]}
        />
      }
    >
      {view === 'companies' ? (
        <ReportTable
          key="companies"
          id="stk-companies"
          noExport
          toolbar={toolbar}
          output={csv}
          columns={columns}
          rows={group.companies}
          rowKey="name"
        />
      ) : (
        <ReportTable
          key="persons"
          id="stk-persons"
          noExport
          toolbar={toolbar}
          output={csv}
          columns={personsColumns}
          rows={group.persons}
          rowKey="key"
          onRowClick={({ key }) => setOpened(key)}
          rowActions={({ key }) => (
            <RecordButton testId="stk-person-details" onClick={() => setOpened(key)}>
              {text('details')}
            </RecordButton>
          )}
        />
      )}
      <p className="text-slate-600 text-xs leading-5">{text('read_only')}</p>
      {person && !renamed && (
        <Modal open wide title={<bdi>{person.name}</bdi>} onClose={() => setOpened(undefined)}>
          <PersonDetails person={person} range={range} onRename={canEdit ? setRenamed : undefined} />
        </Modal>
      )}
      {renamed && (
        <PersonRelabelDialog
          partner={renamed}
          people={people}
          onClose={() => {
            setRenamed(undefined)
            setOpened(undefined)
          }}
        />
      )}
    </ListPage>
  )
}

const companyColumns = (lang: Lang, today: string): ReportColumn<GroupCompany>[] => {
  const text = (key: Parameters<typeof linkText>[1]) => linkText(lang, key)
  const statusOf = ({ link }: GroupCompany) =>
    link.status === 'active' || link.status === 'suspended' ? LINK_STATUSES[link.status][lang] : text('kept')
  const isStale = ({ lastPush }: GroupCompany) => lastPush !== '' && diffDays(riyadhDate(lastPush), today) > STALE_DAYS
  return [
    { key: 'name', label: text('company'), strong: true },
    {
      key: 'status',
      label: text('status'),
      text: statusOf,
      render: company => (
        <span className="inline-flex flex-wrap gap-1">
          <Badge tone={company.link.status === 'active' ? 'good' : 'warn'} text={statusOf(company)} />
          {company.source === 'manual' && <Badge tone="none" text={text('manual')} />}
        </span>
      ),
    },
    { key: 'revenue', label: text('revenue'), type: 'money', value: ({ totals }) => totals.revenue },
    { key: 'expenses', label: text('expenses'), type: 'money', value: ({ totals }) => totals.expenses },
    {
      key: 'profit',
      label: text('profit'),
      type: 'money',
      value: ({ totals }) => totals.profit,
      render: ({ totals }) => (
        <>
          <span className={totals.profit < 0 ? 'text-rose-700' : ''}>{SAR(totals.profit)}</span>
          {totals.loss < 0 && (
            <span className="block text-slate-600 text-xs">
              {text('incl_loss')} {SAR(totals.loss)}
            </span>
          )}
        </>
      ),
    },
    {
      key: 'lastPush',
      label: text('last_update'),
      text: ({ lastPush }) => (lastPush ? riyadhDate(lastPush) : '—'),
      render: company => (
        <>
          {company.lastPush ? ltr(riyadhDate(company.lastPush)) : '—'}{' '}
          {isStale(company) && <Badge tone="warn" text={text('stale')} />}
        </>
      ),
    },
  ]
}

const personColumns = (lang: Lang): ReportColumn<GroupPerson>[] => {
  const text = (key: Parameters<typeof linkText>[1]) => linkText(lang, key)
  return [
    { key: 'name', label: text('partner'), strong: true },
    { key: 'companies', label: text('companies'), type: 'num', value: ({ rows }) => rows.length },
    { key: 'profitShare', label: text('profit_share'), type: 'money', value: ({ totals }) => totals.profitShare },
    { key: 'withdrawals', label: text('withdrawals'), type: 'money', value: ({ totals }) => totals.withdrawals },
    {
      key: 'balance',
      label: text('combined'),
      type: 'money',
      card: 'figure',
      value: ({ totals }) => totals.balance,
      render: ({ totals: { balance } }) => (
        <>
          <span className={balance < 0 ? 'text-rose-700' : ''}>{SAR(balance)}</span>
          <span className="block font-normal text-slate-600 text-xs">{text(balance < 0 ? 'owed_by' : 'owed_to')}</span>
        </>
      ),
    },
  ]
}

interface PersonDetailsProps {
  person: GroupPerson
  range: { from: string; to: string }
  onRename?: (partner: GroupPartner) => void
}

/** What one person has in each company, and the movements behind it. */
function PersonDetails({ person, range, onRename }: PersonDetailsProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof linkText>[1]) => linkText(lang, key)
  const money = (key: 'profitShare' | 'withdrawals' | 'contributions' | 'loans' | 'balance', label: string) =>
    ({ key, label, type: 'money' }) as const
  const columns: ReportColumn<GroupPartner>[] = [
    { key: 'company', label: text('company'), strong: true },
    percentColumn('ownership', text('own')),
    percentColumn('profitPct', text('profit')),
    money('profitShare', text('share')),
    money('withdrawals', text('withdrawals')),
    money('contributions', text('contributions')),
    money('loans', text('loans')),
    money('balance', text('balance')),
  ]
  if (onRename) {
    columns.push({
      key: 'rename',
      label: '',
      noExport: true,
      noSort: true,
      render: partner => (
        <RecordButton testId="stk-person-relabel" onClick={() => onRename(partner)}>
          {text('relabel')}
        </RecordButton>
      ),
    })
  }
  return (
    <div data-testid="stk-person" className="grid grid-cols-1 gap-4">
      <DataTable cols={columns} rows={person.rows} />
      {person.rows.map(partner => (
        <CopiedLines key={`${partner.link_id} ${partner.src_party_id}`} partner={partner} range={range} />
      ))}
    </div>
  )
}

function CopiedLines({ partner, range }: Pick<PersonDetailsProps, 'range'> & { partner: GroupPartner }) {
  const { lang } = useLanguage()
  const { figures: lines } = useFigures('stk_group_lines', {
    p_link: partner.link_id,
    p_party: partner.src_party_id,
    p_from: range.from || null,
    p_to: range.to || null,
  })
  return (
    <section>
      <h3 className="font-semibold text-slate-900">
        <bdi>{partner.company}</bdi>
      </h3>
      <ul className="divide-y divide-slate-100 text-sm">
        {lines?.map(({ entry_date, kind, direction, amount }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: copies of movements have no name of their own, and stay in order
          <li key={at} className="flex justify-between gap-3 py-1">
            <span>
              {ltr(entry_date.slice(0, 10))} · {movementName({ kind, direction }, lang)}
            </span>
            <span dir="ltr" className={direction === 'credit' ? 'text-emerald-800' : 'text-rose-700'}>
              {direction === 'credit' ? '+' : '−'}
              {SAR(amount)}
            </span>
          </li>
        ))}
      </ul>
    </section>
  )
}

interface PersonRelabelProps {
  partner: GroupPartner
  people: ReturnType<typeof useOptionalTenantTable<'stk_mirror_people'>>
  onClose: () => void
}

/** Gives a copied partner the holding's own name for him. */
function PersonRelabelDialog({ partner, people, onClose }: PersonRelabelProps) {
  const { lang } = useLanguage()
  const [name, setName] = useState(partner.person)

  function save() {
    const { link_id, src_party_id } = partner
    const known = people.rows.find(row => row.link_id === link_id && row.src_party_id === src_party_id)
    const person_name = name.trim()
    return known
      ? people.updateRow(known.id, { person_name })
      : people.insertRow({ link_id, src_party_id, person_name })
  }
  return (
    <Modal open title={linkText(lang, 'relabel_title')} onClose={onClose}>
      <Form id="stk-relabel" recordName={name} incomplete={name.trim().length < 2} onSave={save}>
        <FieldLabel label={linkText(lang, 'person')} hint={linkText(lang, 'relabel_hint')}>
          <input
            data-testid="stk-relabel-name"
            required
            value={name}
            onChange={({ target }) => setName(target.value)}
            className={inputCls}
          />
        </FieldLabel>
      </Form>
    </Modal>
  )
}
