/*
 * Edits one percentage and saves it as the only changed column, so the publisher's details in the
 * same row stay as they are. The field shows the typed text, or the given percent when nothing is
 * typed.
 */
import { useState } from 'react'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { failureReason } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { consoleText } from '../texts'
import { settingsText } from './texts'
import type { useOperatorSettings } from './useOperatorSettings'

interface VatRatePanelProps {
  percent: number
  save: ReturnType<typeof useOperatorSettings>['save']
}

/** The VAT rate of the operator's own sales. */
export function VatRatePanel({ percent, save }: VatRatePanelProps) {
  const { lang } = useLanguage()
  const [typed, setTyped] = useState<string>()
  const shown = typed ?? String(percent)
  // The empty text is ruled out first because Number('') is 0 and would pass as a rate. Text that
  // is no number becomes NaN and fails both comparisons; 0 and 100 themselves pass, 101 doesn't.
  const isRate = shown.trim() !== '' && Number(shown) >= 0 && Number(shown) <= 100

  // Doesn't test the rate itself; that is left to the check given to the Form. After a failure the
  // typed text stays, after a success the field follows percent again.
  async function saveRate() {
    const error = await save({ vat_percent: Number(shown) })
    showToast(error ? failureReason(error) : consoleText(lang, 'saved'), error ? 'error' : 'success')
    if (error) return false
    setTyped(undefined)
  }

  return (
    <section className={`${cardCls} p-5`}>
      <h2 className="mb-4 font-semibold text-slate-900">{settingsText(lang, 'vat_title')}</h2>
      <Form
        id="vat-rate"
        minor
        onSave={saveRate}
        recordName={null}
        check={() => (isRate ? null : settingsText(lang, 'vat_invalid'))}
      >
        <FieldLabel label={settingsText(lang, 'vat_percent')} className="max-w-48">
          <AmountInput data-testid="vat-rate" value={shown} onText={setTyped} />
        </FieldLabel>
      </Form>
    </section>
  )
}
