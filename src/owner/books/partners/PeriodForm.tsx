import { useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import type { PlatformPartner } from '../../../foundation/backend/schema'
import { useTypedText } from '../../../foundation/backend/serverPages'
import { AmountInput } from '../../../foundation/forms/AmountInput'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { Form } from '../../../foundation/forms/Form'
import { DateInput } from '../../../foundation/forms/fields'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { Modal } from '../../../foundation/kit/dialogs/Modal'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { inputCls } from '../../../foundation/kit/theme'
import { todayISO } from '../../../foundation/text/dates'
import { useLanguage } from '../../../foundation/text/language'
import { apart } from '../../../foundation/text/ltr'
import { formatMoney, num } from '../../../foundation/text/numbers'
import { useEntryId } from '../../useEntryId'
import { booksChanged, useBookFigures, useVatEffective } from '../useBooks'
import type { PeriodFigures } from './jsonColumns'
import { sharesComplete } from './partnerStatements'
import { partnerText } from './texts'

/** A period whose profit is to be shared, with what each partner would get. */
export function PeriodForm({ partners, onClose }: { partners: PlatformPartner[]; onClose: () => void }) {
  const { lang } = useLanguage()
  const [label, setLabel] = useState('')
  const [from, setFrom] = useState(() => `${todayISO().slice(0, 4)}-01-01`)
  const [to, setTo] = useState(todayISO)
  const [reserve, setReserve] = useState('0')
  const idOf = useEntryId()
  const complete = sharesComplete(partners)

  const period = { p_from: from, p_to: to, p_vat_effective: useVatEffective() }
  const isPercent = num(reserve) >= 0 && num(reserve) <= 100
  const held = Number(useTypedText(reserve)) || 0
  const asked = from && to && held <= 100 ? { ...period, p_reserve_percent: held } : null
  const { figures } = useBookFigures('platform_profit_preview', asked)

  async function save() {
    const draft = { p_label: label.trim(), ...period, p_reserve_percent: num(reserve) }
    const { error } = await supabase.rpc('platform_draft_profit_period', { ...draft, p_id: idOf(draft) })
    if (error) tellFailure(error)
    else showToast(partnerText(lang, 'draft_saved'), 'success')
    booksChanged(error)
    return !error
  }

  return (
    <Modal open testId="period-drawer" title={partnerText(lang, 'new_period_title')} onClose={onClose}>
      <Form
        id="pdf"
        recordName={null}
        saveLabel={partnerText(lang, 'save_draft')}
        incomplete={!complete}
        check={() => (isPercent ? null : partnerText(lang, 'not_a_percent'))}
        onSave={save}
      >
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={partnerText(lang, 'label')}>
            <input
              required
              dir="auto"
              data-testid="pdf-label"
              value={label}
              onChange={({ target }) => setLabel(target.value)}
              className={inputCls}
            />
          </FieldLabel>
          <FieldLabel label={partnerText(lang, 'reserve_percent')}>
            <AmountInput data-testid="pdf-reserve" value={reserve} onText={setReserve} />
          </FieldLabel>
          <FieldLabel label={partnerText(lang, 'from')}>
            <DateInput required data-testid="pdf-from" value={from} onChange={({ target }) => setFrom(target.value)} />
          </FieldLabel>
          <FieldLabel label={partnerText(lang, 'to')}>
            <DateInput required data-testid="pdf-to" value={to} onChange={({ target }) => setTo(target.value)} />
          </FieldLabel>
        </div>
        {figures && <Preview figures={figures} />}
        {!complete && (
          <Notice tone="warn" className="mt-3">
            {partnerText(lang, 'shares_off')}
          </Notice>
        )}
      </Form>
    </Modal>
  )
}

function Preview({ figures }: { figures: PeriodFigures }) {
  const { lang } = useLanguage()
  const { revenue_net, expenses_net, profit, reserve_amount, distributable, split } = figures
  const line = (name: string, amount: number, testId?: string) => (
    <div key={testId ?? name} className="flex justify-between gap-4 border-slate-100 border-t py-1">
      <dt className="text-slate-600">{name}</dt>
      <dd data-testid={testId} className={`font-medium ${amount < 0 ? 'text-rose-700' : 'text-slate-900'}`}>
        {formatMoney(amount)}
      </dd>
    </div>
  )
  return (
    <section data-testid="pdf-preview" className="mt-4 text-sm">
      <dl>
        {line(partnerText(lang, 'revenue_net'), revenue_net)}
        {line(partnerText(lang, 'expenses'), expenses_net)}
        {line(partnerText(lang, 'profit'), profit, 'pdf-profit')}
        {line(partnerText(lang, 'reserve_amount'), reserve_amount)}
        {line(partnerText(lang, 'distributable'), distributable, 'pdf-dist')}
        {split.map(({ partner_id, name, share_percent, amount }) =>
          line(`${apart(name)} (${share_percent}%)`, amount, `pdf-row-${partner_id}`),
        )}
      </dl>
      {profit < 0 && (
        <Notice tone="warn" className="mt-3">
          {partnerText(lang, 'loss')}
        </Notice>
      )}
    </section>
  )
}
