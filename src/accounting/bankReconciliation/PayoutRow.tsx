import { useState } from 'react'
import { StepButton } from '../../foundation/forms/StepButton'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { RecordRow } from '../../foundation/lists/table/ReportTableRows'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { splitExpenseVat } from '../expenses/expenseRules'
import type { CardPayout } from './matchStatement'
import { cardColumns } from './statementColumns'
import { reconciliationText } from './texts'

interface PayoutRowProps {
  payout: CardPayout
  /** With the VAT rate of the fee, in percent. */
  onApprove: (payout: CardPayout, vatRate: number) => Promise<void>
  /** The line is something else. */
  onRefuse: () => void
}

/** A line that could pay card sales. Whoever approves it says whether the bank's fee holds VAT. */
export function PayoutRow({ payout, onApprove, onRefuse }: PayoutRowProps) {
  const { lang, dir } = useLanguage()
  const [vatRate, setVatRate] = useState(VAT_PERCENT)
  const [saving, setSaving] = useState(false)
  const { id, fee } = payout
  const text = (key: Parameters<typeof reconciliationText>[1]) => reconciliationText(lang, key)

  async function approve() {
    setSaving(true)
    try {
      await onApprove(payout, vatRate)
    } finally {
      setSaving(false)
    }
  }

  const vat = () =>
    fee > 0 && (
      <span dir={dir}>
        <select
          aria-label={text('fee_vat')}
          data-testid={`recon-fee-vat-${id}`}
          value={vatRate}
          onChange={({ target }) => setVatRate(Number(target.value))}
          className={`${inputCls} w-40!`}
        >
          <option value={VAT_PERCENT}>{`${VAT_PERCENT}% · ${SAR(splitExpenseVat(fee, VAT_PERCENT, true).vat)}`}</option>
          <option value={0}>{text('no_vat')}</option>
        </select>
      </span>
    )
  return (
    <RecordRow
      testId={`recon-card-${id}`}
      columns={cardColumns(lang).map(column => (column.key === 'vat' ? { ...column, render: vat } : column))}
      row={payout}
      lang={lang}
      actions={
        <span className="flex flex-wrap gap-2">
          <StepButton
            testId={`recon-approve-${id}`}
            disabled={saving}
            onStep={approve}
            look={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            {text('approve')}
          </StepButton>
          <StepButton
            testId={`recon-refuse-${id}`}
            disabled={saving}
            onStep={onRefuse}
            look={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            {text('not_cards')}
          </StepButton>
        </span>
      }
    />
  )
}
