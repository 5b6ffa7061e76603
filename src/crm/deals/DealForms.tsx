/*
 * Gathers what is typed about deals: one form makes a new deal, the other notes a contact about an
 * existing one. Both keep their fields in local state, and the row or interaction is put together
 * only when Form calls onSave. The caller does the saving, and its promise is handed back to Form,
 * so that an answer of null can be told from success. An empty date is kept as '' while typing and
 * leaves as null.
 */
import { useState } from 'react'
import type { Customer, Deal, NewRow } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { ScrollArea } from '../../foundation/kit/screens/ScrollArea'
import { inputCls } from '../../foundation/kit/theme'
import { PartyNameInput } from '../../foundation/records/PartyNameInput'
import type { People } from '../../foundation/records/peopleFinder'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import type { DealInteraction } from '../jsonColumns'

interface DealFormProps {
  customers: People<Customer>
  /** Null when it wasn't saved. */
  onSave: (deal: NewRow<'crm_deals'>) => Promise<unknown>
}

export function DealForm({ customers, onSave }: DealFormProps) {
  const { t } = useLanguage()
  // Id and name are replaced together, so the id kept is the one that came with the latest name
  // and never that of a customer chosen before.
  const [customer, setCustomer] = useState({ id: '', name: '' })
  // Kept as text while it is typed and turned into a number by num at saving; a field left empty
  // is saved as 0.
  const [value, setValue] = useState('')
  const [followUp, setFollowUp] = useState('')
  // An empty id spreads nothing, so a name that belongs to no known customer is saved without
  // customer_id instead of with ''. A new deal starts in the first stage, with an empty list of
  // contacts that the other form adds to later.
  const save = () =>
    onSave({
      ...(customer.id && { customer_id: customer.id }),
      customer_name: customer.name,
      deal_value: num(value),
      stage: 'new',
      follow_up_date: followUp || null,
      interactions: [],
    })
  return (
    <Form id="deal" recordName={customer.name} onSave={save}>
      <FieldLabel label={t('customer')}>
        <PartyNameInput
          required
          data-testid="deal-customer"
          people={customers}
          value={customer.name}
          onParty={(name, id) => setCustomer({ id, name })}
        />
      </FieldLabel>
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={t('deal_value')}>
          <AmountInput data-testid="deal-value" value={value} onText={setValue} />
        </FieldLabel>
        <FieldLabel label={t('follow_up_date')}>
          <DateInput data-testid="deal-date" value={followUp} onChange={({ target }) => setFollowUp(target.value)} />
        </FieldLabel>
      </div>
    </Form>
  )
}

/**
 * Feeds the options and checks the choice: the select answers a plain string, and looking it up
 * here gives it back its narrow type, with 'call' for anything else. A type added here also needs
 * its text under interaction_ and its name.
 */
const TYPES = ['call', 'email', 'meeting'] as const

interface DealInteractionFormProps {
  deal: Deal
  /** Null when it wasn't saved. */
  onSave: (interaction: DealInteraction, followUp: string | null) => Promise<unknown>
}

/** Notes a contact about a deal, below those that were noted before. */
export function DealInteractionForm({ deal, onSave }: DealInteractionFormProps) {
  const { t } = useLanguage()
  // uid is passed and not called, so React runs it once, when the form opens. When a save fails
  // and is tried again, the same contact goes out under the same id.
  const [id] = useState(uid)
  const [type, setType] = useState<DealInteraction['type']>('call')
  const [note, setNote] = useState('')
  // Starts from the date that the deal has, so saving without touching it sends that date again,
  // while clearing the field sends null. The deal is read for this once, at opening.
  const [followUp, setFollowUp] = useState(deal.follow_up_date ?? '')
  // The day is asked for at saving, so a form left open past midnight notes the day on which it
  // was saved.
  return (
    <Form
      id="deal-log"
      recordName={deal.customer_name}
      onSave={() => onSave({ id, type, note, date: todayISO() }, followUp || null)}
    >
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={t('interaction_type')}>
          <select
            data-testid="deal-log-type"
            value={type}
            onChange={({ target }) => setType(TYPES.find(one => one === target.value) ?? 'call')}
            className={inputCls}
          >
            {TYPES.map(one => (
              <option key={one} value={one}>
                {t(`interaction_${one}`)}
              </option>
            ))}
          </select>
        </FieldLabel>
        <FieldLabel label={t('follow_up_date')}>
          <DateInput
            data-testid="deal-log-date"
            value={followUp}
            onChange={({ target }) => setFollowUp(target.value)}
          />
        </FieldLabel>
      </div>
      <FieldLabel label={t('ss_imp_details')}>
        <textarea
          rows={3}
          data-testid="deal-log-note"
          value={note}
          onChange={({ target }) => setNote(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      {deal.interactions.length > 0 && (
        <ScrollArea className="max-h-48">
          <ul data-testid="deal-log-before" className="grid gap-2 text-sm">
            {deal.interactions.map((before, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the older ones have no id, and none changes its place here
              <li key={at} className="break-words">
                <span className="text-slate-600 text-xs">
                  <bdi dir="ltr">{before.date}</bdi> · {t(`interaction_${before.type}`)}
                </span>
                {before.note && <p dir="auto">{before.note}</p>}
              </li>
            ))}
          </ul>
        </ScrollArea>
      )}
    </Form>
  )
}
