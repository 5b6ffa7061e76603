import { Plus, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { PurchaseRequisition, Rfq, RfqQuote, Supplier } from '../../foundation/backend/schema'
import { StepButton } from '../../foundation/forms/StepButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { OnceRead } from '../../foundation/kit/screens/OnceRead'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type CrudRowAction, CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { groupBy } from '../../foundation/perList'
import type { OrgUnits } from '../../foundation/records/OrgUnitFields'
import type { People } from '../../foundation/records/peopleFinder'
import { statusColumn } from '../../foundation/records/statuses'
import { joinNames } from '../../foundation/text/joinNames'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt } from '../../foundation/text/numbers'
import type { Items } from '../itemSearch'
import { QuoteComparison } from './QuoteComparison'
import { QuoteForm } from './QuoteForm'
import { currentQuotes } from './quotes'
import { RequisitionForm } from './RequisitionForm'
import type { SourcingSteps } from './sourcingSteps'
import { SOURCING_STATUSES, sourcingText } from './texts'

interface SourcingPanelProps {
  /** The database has the tables. */
  ready: boolean
  // All newest first.
  requisitions: PurchaseRequisition[]
  rfqs: Rfq[]
  quotes: RfqQuote[]
  loading?: boolean
  /** Given when they could not be read. */
  onRetry?: () => void
  org: OrgUnits | null
  items: Items
  suppliers: People<Supplier>
  steps: SourcingSteps
  canApprove: boolean
  requesterName: string
  department: string
}

/** A request for quotes with what it is for, and what came in. */
interface ListedRfq extends Rfq {
  requisition?: PurchaseRequisition
  quotes: RfqQuote[]
}

type Dialog = { form: 'requisition' } | { form: 'quote' | 'compare'; rfq: string }

/** From what somebody needs, through the quotes of suppliers, to the order. */
export function SourcingPanel(props: SourcingPanelProps) {
  const { ready, requisitions, rfqs, quotes, loading = false, onRetry, steps, canApprove } = props
  const { t, lang } = useLanguage()
  const [dialog, setDialog] = useState<Dialog>()

  const listed = useMemo(() => {
    const requisitionOf = new Map(requisitions.map(requisition => [requisition.id, requisition]))
    const quotesOf = groupBy(quotes, quote => quote.rfq_id)
    return rfqs.map(
      (rfq): ListedRfq => ({
        ...rfq,
        requisition: requisitionOf.get(rfq.requisition_id),
        quotes: quotesOf.get(rfq.id) ?? [],
      }),
    )
  }, [requisitions, rfqs, quotes])
  const requisitionColumns = useMemo(() => columnsOfRequisitions(lang), [lang])
  const rfqColumns = useMemo(() => columnsOfRfqs(lang), [lang])

  if (!ready) {
    return (
      <Notice missing tone="warn" testId="sourcing-not-ready">
        {sourcingText(lang, 'not_ready')}
      </Notice>
    )
  }

  const pending = loading && requisitions.length === 0
  const none = !pending && requisitions.length === 0
  const close = () => setDialog(undefined)
  const opened = dialog && 'rfq' in dialog ? listed.find(({ id }) => id === dialog.rfq) : undefined

  const requisitionActions: CrudRowAction<PurchaseRequisition>[] = [
    {
      key: 'approve',
      testId: 'pr-approve',
      label: sourcingText(lang, 'approve'),
      show: ({ status }) => status === 'draft' && canApprove,
      onClick: steps.approveRequisition,
    },
    {
      key: 'rfq',
      testId: 'pr-rfq',
      label: sourcingText(lang, 'create_rfq'),
      show: ({ status }) => status === 'approved',
      onClick: steps.createRfq,
    },
    {
      key: 'delete',
      testId: 'pr-delete',
      label: t('delete'),
      icon: Trash2,
      asks: true,
      show: ({ status }) => status === 'draft',
      onClick: steps.deleteRequisition,
    },
  ]
  const newButton = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setDialog({ form: 'requisition' })} className={look}>
      <Plus aria-hidden className="size-4" />
      {sourcingText(lang, 'new_requisition')}
    </button>
  )
  const rowButton = (testId: string, label: Parameters<typeof sourcingText>[1], onClick: () => void) => (
    <StepButton testId={testId} onStep={onClick}>
      {sourcingText(lang, label)}
    </StepButton>
  )

  return (
    <div data-testid="sourcing-panel" className="grid grid-cols-1 gap-3">
      <PageHeading title={sourcingText(lang, 'requisitions')} actions={newButton('pr-new', primaryBtnCls)} />
      {onRetry && !loading && none ? (
        <NotLoaded id="pr" onRetry={onRetry} />
      ) : (
        <>
          <div data-testid={none ? 'pr-empty' : undefined}>
            <ReportTable
              id="pr"
              title={sourcingText(lang, 'requisitions')}
              exportName="purchase-requisitions"
              pageSize={20}
              columns={requisitionColumns}
              rows={requisitions}
              empty={pending ? t('ss_loading') : sourcingText(lang, 'none')}
              first={none && { hint: sourcingText(lang, 'none_hint'), action: newButton('pr-first', secondaryBtnCls) }}
              rowTestId="pr-row"
              rowActions={requisition => <CrudRowActions id="pr" row={requisition} actions={requisitionActions} />}
            />
          </div>
          {!none && (
            <ReportTable
              id="rfq"
              title={sourcingText(lang, 'rfqs')}
              noExport
              pageSize={20}
              columns={rfqColumns}
              rows={listed}
              toolbar={<h2 className="me-2 font-semibold text-slate-900">{sourcingText(lang, 'rfqs')}</h2>}
              empty={pending ? t('ss_loading') : sourcingText(lang, 'no_rfqs')}
              rowTestId="rfq-row"
              rowActions={({ id, status, requisition }) => (
                <span className="flex flex-wrap justify-end gap-1.5">
                  {status === 'open' &&
                    requisition &&
                    rowButton('rfq-add-quote', 'add_quote', () => setDialog({ form: 'quote', rfq: id }))}
                  {rowButton('rfq-compare', 'quotes', () => setDialog({ form: 'compare', rfq: id }))}
                </span>
              )}
            />
          )}
        </>
      )}

      <Modal open={dialog?.form === 'requisition'} title={sourcingText(lang, 'new_requisition')} onClose={close}>
        <OnceRead id="pr-form" unread={props.org?.unread}>
          <RequisitionForm {...props} onSave={steps.saveRequisition} />
        </OnceRead>
      </Modal>
      {opened?.requisition && dialog?.form === 'quote' && (
        <Modal open title={`${sourcingText(lang, 'add_quote')} · ${apart(opened.number)}`} onClose={close}>
          <QuoteForm
            rfq={opened}
            requisition={opened.requisition}
            suppliers={props.suppliers}
            onSave={steps.saveQuote}
          />
        </Modal>
      )}
      {opened && dialog?.form === 'compare' && (
        <Modal open wide title={`${sourcingText(lang, 'quotes')} · ${apart(opened.number)}`} onClose={close}>
          <QuoteComparison
            rfq={opened}
            quotes={opened.quotes}
            canApprove={canApprove}
            onAward={steps.awardQuote}
            onClose={close}
          />
        </Modal>
      )}
    </div>
  )
}

/** What is needed, in one text; `write` sets each name apart where the text is shown. */
const linesText = (lang: Lang, { lines }: PurchaseRequisition, write = (name: string) => name) =>
  joinNames(
    lines.map(({ description, item_code, qty }) => `${write(description || item_code)} × ${formatInt(qty)}`),
    lang,
  )

const columnsOfRequisitions = (lang: Lang): ReportColumn<PurchaseRequisition>[] => [
  { key: 'number', label: sourcingText(lang, 'number'), strong: true, ltr: true },
  {
    key: 'lines',
    label: sourcingText(lang, 'item'),
    text: row => linesText(lang, row),
    render: row => <span dir={lang === 'en' ? 'ltr' : 'rtl'}>{linesText(lang, row, apart)}</span>,
    card: 'plain',
  },
  { key: 'requester_name', label: sourcingText(lang, 'requester') },
  { key: 'department', label: sourcingText(lang, 'department'), card: 'none' },
  statusColumn(SOURCING_STATUSES, lang),
]

const columnsOfRfqs = (lang: Lang): ReportColumn<ListedRfq>[] => [
  { key: 'number', label: sourcingText(lang, 'number'), strong: true, ltr: true },
  {
    key: 'requisition',
    label: sourcingText(lang, 'requisition'),
    text: ({ requisition }) => requisition?.number,
    ltr: true,
  },
  {
    key: 'quotes',
    label: sourcingText(lang, 'quotes'),
    type: 'num',
    value: ({ quotes }) => currentQuotes(quotes).length,
  },
  statusColumn(SOURCING_STATUSES, lang),
]
