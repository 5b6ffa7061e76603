import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { NewRow, PettyCashClaim, PettyCashCustody } from '../../foundation/backend/schema'
import { costCentreCache } from '../../foundation/backend/tenantContext'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { cardCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type CrudRowAction, CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { formatValue, type ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { groupBy } from '../../foundation/perList'
import { useStore } from '../../foundation/store'
import { type Translate, useLanguage } from '../../foundation/text/language'
import { formatInt, roundMoney, SAR } from '../../foundation/text/numbers'
import { costCentreLabel } from '../costCentreLabel'
import { custodyBalance } from './custodyBalance'
import { PettyCashClaims } from './PettyCashClaims'
import { PettyClaimForm, PettyIssueForm, PettyReturnForm } from './PettyCashForms'
import { pettyCashText } from './texts'

interface PettyCashPanelProps {
  custodies: PettyCashCustody[]
  claims: PettyCashClaim[]
  loading?: boolean
  /** Some custodies or claims are missing, so that no figure is built on them. */
  capped?: boolean
  /** Given when they could not be read. */
  onRetry?: () => void
  // Each answers null when nothing was saved.
  onIssue: (custody: NewRow<'petty_cash_custodies'>) => Promise<unknown>
  onClaim: (claim: NewRow<'petty_cash_claims'>) => Promise<unknown>
  onDecide: (claim: PettyCashClaim, approve: boolean) => Promise<unknown>
  onReturn: (custody: PettyCashCustody, amount: number, id: string) => Promise<unknown>
  canApprove: boolean
  /** Whether the user holds a custody himself, whose claims and returns are for others to take. */
  isOwn: (custody: PettyCashCustody) => boolean
}

/** A custody with what became of its cash; a closed one is struck through. */
interface ListedCustody extends PettyCashCustody, ReturnType<typeof custodyBalance> {
  centre: string
  _muted: boolean
}

type Dialog = { form: 'issue' } | { form: 'claim' | 'return'; custody: ListedCustody }
const TITLES = { issue: 'pc_issue', claim: 'pc_new_claim', return: 'pc_return_btn' } as const

/** Cash in the hands of staff: what they got, what they spent of it, and what comes back. */
export function PettyCashPanel(props: PettyCashPanelProps) {
  const { custodies, claims, loading = false, capped = false, onRetry } = props
  const { t, lang } = useLanguage()
  const centres = useStore(costCentreCache, ({ rows }) => rows)
  const [dialog, setDialog] = useState<Dialog>()

  const listed = useMemo(() => {
    const claimsOf = groupBy(claims, claim => claim.custody_id)
    return custodies.map(custody => ({
      ...custody,
      ...custodyBalance(custody, claimsOf.get(custody.id) ?? []),
      centre: costCentreLabel(custody.cost_center_id, centres),
      _muted: custody.status === 'closed',
    }))
  }, [custodies, claims, centres])
  const open = listed.filter(({ _muted }) => !_muted)
  const outstanding = roundMoney(open.reduce((sum, { balance }) => sum + balance, 0))
  const columns = useMemo(() => custodyColumns(t), [t])

  const pending = loading && custodies.length === 0
  const none = !pending && custodies.length === 0
  const close = () => setDialog(undefined)

  const issueButton = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setDialog({ form: 'issue' })} className={look}>
      <Plus aria-hidden className="size-4" />
      {t('pc_issue')}
    </button>
  )
  const figure = (label: string, value: string, testId: string) => (
    <div className="grid">
      <dt className="text-slate-600 text-xs leading-5">{label}</dt>
      <dd data-testid={testId} className="font-semibold text-lg text-slate-900 leading-6">
        {pending || capped ? '—' : value}
      </dd>
    </div>
  )
  const rowActions = (['claim', 'return'] as const).map(
    (form): CrudRowAction<ListedCustody> => ({
      key: form,
      testId: ({ id }) => `${form}-btn-${id}`,
      label: t(TITLES[form]),
      show: custody => !custody._muted && (form === 'claim' || !props.isOwn(custody)),
      onClick: custody => setDialog({ form, custody }),
    }),
  )

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeading
        title={t('nav_petty_cash')}
        subtitle={t('pc_intro')}
        actions={issueButton('pc-issue-btn', primaryBtnCls)}
      />
      {onRetry && none ? (
        <NotLoaded id="custody" onRetry={onRetry} />
      ) : (
        <>
          <dl className={`${cardCls} flex flex-wrap gap-x-10 gap-y-2 px-4 py-2`}>
            {figure(t('pc_outstanding'), SAR(outstanding), 'pc-outstanding')}
            {figure(t('pc_open_count'), formatInt(open.length), 'pc-open-count')}
          </dl>
          <div data-testid="custody-table">
            <ReportTable
              id="custody"
              title={pettyCashText(lang, 'custodies')}
              exportName="petty-cash-custodies"
              index
              empty={pending ? t('ss_loading') : undefined}
              first={none && { text: t('pc_empty'), action: issueButton('pc-issue-first', secondaryBtnCls) }}
              columns={columns}
              rows={listed}
              hideTotals={capped}
              totalWhere={({ _muted }) => !_muted}
              rowProps={({ id }) => ({ 'data-testid': `custody-${id}` })}
              toolbar={<SectionTitle text={pettyCashText(lang, 'custodies')} />}
              rowActions={custody => <CrudRowActions id="custody" row={custody} actions={rowActions} />}
            />
          </div>
          <PettyCashClaims {...props} title={<SectionTitle text={pettyCashText(lang, 'claims')} />} />
        </>
      )}

      {dialog && (
        <Modal open title={t(TITLES[dialog.form])} onClose={close}>
          {dialog.form === 'issue' ? (
            <PettyIssueForm onIssue={props.onIssue} />
          ) : dialog.form === 'claim' ? (
            <PettyClaimForm custody={dialog.custody} balance={dialog.custody.balance} onClaim={props.onClaim} />
          ) : (
            <PettyReturnForm custody={dialog.custody} balance={dialog.custody.balance} onReturn={props.onReturn} />
          )}
        </Modal>
      )}
    </div>
  )
}

const SectionTitle = ({ text }: { text: string }) => <h3 className="me-2 font-semibold text-slate-900">{text}</h3>

const custodyColumns = (t: Translate): ReportColumn<ListedCustody>[] => {
  const money = { type: 'money', total: 'sum' } as const
  return [
    {
      key: 'custodian_name',
      label: t('pc_custodian'),
      strong: true,
      text: ({ custodian_name, centre }) => [custodian_name, centre].filter(Boolean).join(' — '),
      render: ({ custodian_name, centre }) => (
        <>
          <span className="block w-fit">{custodian_name}</span>
          <bdi className="font-normal text-slate-500 text-xs">{centre}</bdi>
        </>
      ),
    },
    { key: 'issued_amount', label: t('pc_issued'), ...money },
    { key: 'approved', label: t('pc_approved'), ...money },
    { key: 'pending', label: t('pc_pending'), ...money },
    { key: 'returned', label: t('pc_returned'), ...money, card: 'none' },
    {
      key: 'balance',
      label: t('pc_balance'),
      ...money,
      strong: true,
      value: ({ balance }) => balance,
      render: ({ id, balance }) => <span data-testid={`balance-${id}`}>{formatValue('money', balance)}</span>,
    },
    {
      key: 'status',
      label: t('status'),
      text: ({ status }) => t(status === 'closed' ? 'pc_closed' : 'pc_open'),
      render: ({ status }) => (
        <Badge tone={status === 'closed' ? 'none' : 'good'} text={t(status === 'closed' ? 'pc_closed' : 'pc_open')} />
      ),
    },
  ]
}
