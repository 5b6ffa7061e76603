import { Ban, FileText, type LucideIcon, Minus, Plus, Printer, Scale } from 'lucide-react'
import { useState } from 'react'
import type { CompanySettings } from '../../foundation/backend/schema'
import { useTypedText } from '../../foundation/backend/serverPages'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { useNewForm } from '../../foundation/forms/useNewForm'
import { filledButton } from '../../foundation/kit/dialogs/enterDialog'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { iconBtnCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type CrudRowAction, CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { ChoiceMenu } from '../../foundation/lists/filters/ChoiceMenu'
import { FilterBar } from '../../foundation/lists/filters/FilterBar'
import { periodRange } from '../../foundation/lists/filters/periods'
import { usePeriodFilter } from '../../foundation/lists/filters/usePeriodFilter'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, roundMoney, SAR } from '../../foundation/text/numbers'
import { printVoucher } from './printVoucher'
import { voucherText } from './texts'
import { VoucherDialog } from './VoucherDialog'
import { VoucherTable } from './VoucherTable'
import { type ListedVoucher, useVoucherPage, type VoucherQuestion } from './voucherPages'

interface VouchersPanelProps {
  settings: Partial<CompanySettings> | null
  /** Whether the user voids vouchers. */
  canVoid: boolean
  onVoid: (id: string, reason: string) => Promise<boolean>
}

const KINDS = ['receipt', 'payment'] as const
type Kind = (typeof KINDS)[number]
type Figure = 'month_receipts' | 'month_payments' | 'net' | 'count'

const NO_ROWS: object[] = []

/** The receipt and payment vouchers: issued, found again, printed and voided. */
export function VouchersPanel({ settings, canVoid, onVoid }: VouchersPanelProps) {
  const { lang } = useLanguage()
  const [kind, setKind] = useState<Kind | 'all'>('all')
  const { range, bar } = usePeriodFilter(NO_ROWS, { id: 'vch' })
  const question: VoucherQuestion = {
    p_kind: kind === 'all' ? null : kind,
    p_from: range.from || null,
    p_to: range.to || null,
    p_party: useTypedText(bar.party) || null,
    p_q: useTypedText(bar.q) || null,
  }
  const vouchers = useVoucherPage(question)
  const [issuing, setIssuing] = useState<Kind>()
  const [voiding, setVoiding] = useState<ListedVoucher>()
  const [opened, setOpened] = useState<Figure>()
  // Which of the two is left to the user. The buttons have to find their place first.
  useNewForm(() => setTimeout(() => filledButton()?.focus()))

  const text = (key: Parameters<typeof voucherText>[1]) => voucherText(lang, key)
  const all = vouchers.summary?.all
  const none = all?.count === 0 && all.voided === 0

  const newButton = (of: Kind, testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setIssuing(of)} className={look}>
      {/* Without it both stand in one line of a phone. */}
      <Plus aria-hidden className="size-4 max-sm:hidden" />
      {text(`new_${of}`)}
    </button>
  )
  const printButton = (voucher: ListedVoucher) => (
    <button
      type="button"
      data-testid={`print-${voucher.number}`}
      title="A5"
      aria-label={`A5 ${voucher.number}`}
      onClick={() => printVoucher(voucher, settings, lang)}
      className={iconBtnCls}
    >
      <Printer aria-hidden className="size-4" />
    </button>
  )
  const rowActions: CrudRowAction<ListedVoucher>[] = [
    {
      key: 'print',
      label: 'A5',
      icon: Printer,
      testId: ({ number }) => `print-${number}`,
      onClick: voucher => printVoucher(voucher, settings, lang),
    },
    {
      key: 'void',
      label: text('void_voucher'),
      icon: Ban,
      testId: ({ number }) => `void-${number}`,
      show: ({ _muted }) => canVoid && !_muted,
      onClick: setVoiding,
    },
  ]
  const figure = (key: Figure, id: string, icon: LucideIcon, value: string | undefined) => ({
    id,
    icon,
    label: text(key),
    value: value ?? '—',
    onClick: () => setOpened(key),
    ...(key === 'count' && all?.voided ? { sub: `${text('void')}: ${formatInt(all.voided)}` } : {}),
  })

  return (
    <div data-testid="vouchers-panel" className="grid grid-cols-1 gap-2">
      <PageHeading
        title={text('register')}
        actions={
          <>
            {newButton('payment', 'new-payment', secondaryBtnCls)}
            {newButton('receipt', 'new-receipt', primaryBtnCls)}
          </>
        }
      />
      <FigureRow
        items={[
          figure('month_receipts', 'vch-r', Plus, all && SAR(all.receipts_month)),
          figure('month_payments', 'vch-p', Minus, all && SAR(all.payments_month)),
          figure('net', 'vch-net', Scale, all && SAR(roundMoney(all.receipts - all.payments))),
          figure('count', 'vch-n', FileText, all && formatInt(all.count)),
        ]}
      />
      <VoucherTable
        id="vch"
        vouchers={vouchers}
        period={range}
        first={none && { action: newButton('receipt', 'new-receipt-first', secondaryBtnCls) }}
        toolbar={
          <>
            <FilterBar
              {...bar}
              parties={[...new Set(vouchers.rows.map(({ party_name }) => party_name))].sort().map(name => ({ name }))}
              partyLabel={text('party')}
              placeholder={text('search')}
            />
            <ChoiceMenu
              label={text('kind')}
              options={(['all', ...KINDS] as const).map(key => ({ key, label: text(key) }))}
              selected={kind}
              onSelect={setKind}
              testId="vch-kind"
            />
          </>
        }
        rowActions={voucher => <CrudRowActions id="vch" row={voucher} actions={rowActions} />}
      />

      {issuing && <VoucherDialog kind={issuing} onClose={() => setIssuing(undefined)} />}
      <Modal
        open={Boolean(voiding)}
        title={voiding && `${text('void_voucher')} ${ltr(voiding.number ?? '')}`}
        onClose={() => setVoiding(undefined)}
      >
        {voiding && <VoidForm voucher={voiding} onVoid={onVoid} />}
      </Modal>
      <Modal open={Boolean(opened)} wide title={opened && text(opened)} onClose={() => setOpened(undefined)}>
        {opened && <VouchersBehind question={behind(opened, question)} rowActions={printButton} />}
      </Modal>
    </div>
  )
}

/** Which of the vouchers that are sought a figure is about. */
function behind(figure: Figure, question: VoucherQuestion): VoucherQuestion {
  if (figure === 'count') return question
  if (figure === 'net') return { ...question, p_issued: true }
  const month = periodRange('month')
  return {
    ...question,
    p_issued: true,
    p_kind: figure === 'month_receipts' ? 'receipt' : 'payment',
    p_from: [month.from, question.p_from ?? ''].sort()[1],
    p_to: [month.to, question.p_to ?? month.to].sort()[0],
  }
}

interface VouchersBehindProps {
  question: VoucherQuestion
  rowActions: (voucher: ListedVoucher) => React.ReactNode
}

const VouchersBehind = ({ question, rowActions }: VouchersBehindProps) => (
  <VoucherTable id="vch-behind" vouchers={useVoucherPage(question)} brief rowActions={rowActions} />
)

interface VoidFormProps {
  voucher: ListedVoucher
  onVoid: VouchersPanelProps['onVoid']
}

function VoidForm({ voucher, onVoid }: VoidFormProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof voucherText>[1]) => voucherText(lang, key)

  async function save(reason: string) {
    const voided = await onVoid(voucher.id, reason)
    if (voided) showToast(`${text('voided')}: ${ltr(voucher.number ?? '')}`, 'success')
    return voided
  }

  return (
    <DecisionForm
      id="void"
      decisions={[{ key: 'confirm', label: text('confirm_void'), danger: true }]}
      reasonLabel={text('reason')}
      onDecide={save}
    >
      <Notice tone="warn" className="mb-4">
        {text('void_note')}{' '}
        {voucher.category
          ? text('void_expense')
          : voucher.kind === 'payment' && voucher.party_type === 'supplier' && text('void_supplier')}
      </Notice>
    </DecisionForm>
  )
}
