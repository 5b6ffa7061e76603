import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { amountIn } from './amountIn'
import type { PostingToolProps } from './LedgerToolsCard'
import { ledgerToolText } from './texts'

/** Brings the stock account to what the goods cost. A second run mends the first, so it asks nothing. */
export function StockValuation({ post, disabled }: PostingToolProps) {
  const { lang } = useLanguage()
  const [date, setDate] = useState(todayISO)

  const run = () =>
    post(supabase.rpc('post_inventory_valuation', { p_date: date }), ({ posted, stock_value, difference }) =>
      posted
        ? fillTemplate(ledgerToolText(lang, 'inv_posted'), {
            value: amountIn(stock_value),
            difference: amountIn(difference),
          })
        : ledgerToolText(lang, 'inv_same'),
    )

  return (
    <Form
      id="jt-inv"
      recordName={null}
      onSave={run}
      saveLabel={ledgerToolText(lang, 'inv_run')}
      saveTestId="jt-inv-run"
      minor
      incomplete={disabled}
    >
      <FieldLabel label={ledgerToolText(lang, 'inv_date')} className="max-w-52">
        <DateInput required data-testid="jt-inv-date" value={date} onChange={({ target }) => setDate(target.value)} />
      </FieldLabel>
    </Form>
  )
}
