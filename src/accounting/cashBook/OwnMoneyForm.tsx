import { useState } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { inputCls } from '../../foundation/kit/theme'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { uid } from '../../foundation/text/uid'
import { type MoneyPlace, moveOwnMoney } from './cashBook'
import { cashBookText } from './texts'

/** Takes the company's own money from a vault or a bank account to another one. */
export function OwnMoneyForm() {
  const { t, lang } = useLanguage()
  const { figures: vaults } = useFigures('vault_names', {})
  const { rows: accounts } = useSharedTable('bank_accounts')
  const [draft, setDraft] = useState(() => ({ id: uid(), from: '', to: '', amount: '', date: todayISO(), ref: '' }))
  const change = (changes: Partial<typeof draft>) => setDraft(current => ({ ...current, ...changes }))

  // Whoever named no vault or account yet has one of each all the same.
  const named = (method: MoneyPlace['method'], names: string[]) =>
    (names.length > 0 ? names : ['']).map((terminal): MoneyPlace => ({ method, terminal }))
  const places = [
    ...named('cash', vaults ?? []),
    ...named(
      'bank',
      accounts.map(({ bank_name }) => bank_name),
    ),
  ]
  const keyOf = ({ method, terminal }: MoneyPlace) => `${method} ${terminal}`
  const placeOf = (key: string) => places.find(place => keyOf(place) === key)
  const [from, to] = [placeOf(draft.from), placeOf(draft.to)]

  const choice = (side: 'from' | 'to') => (
    <FieldLabel label={cashBookText(lang, `own_${side}`)}>
      <select
        required
        data-testid={`own-money-${side}`}
        value={draft[side]}
        onChange={({ target }) => change({ [side]: target.value })}
        className={inputCls}
      >
        <option value="" />
        {(['cash', 'bank'] as const).map(method => (
          <optgroup key={method} label={t(method)}>
            {places
              .filter(place => place.method === method)
              .map(place => (
                <option key={keyOf(place)} value={keyOf(place)}>
                  {shownName(place.terminal, lang) || t(method)}
                </option>
              ))}
          </optgroup>
        ))}
      </select>
    </FieldLabel>
  )

  return (
    <Form
      id="own-money"
      recordName={cashBookText(lang, 'own_money')}
      check={() => (draft.from === draft.to ? cashBookText(lang, 'own_same') : null)}
      onSave={async () =>
        from &&
        to &&
        moveOwnMoney({ id: draft.id, date: draft.date, amount: num(draft.amount), ref: draft.ref, from, to })
      }
    >
      <div className="grid gap-x-4 sm:grid-cols-2">
        {choice('from')}
        {choice('to')}
        <FieldLabel label={t('amount')}>
          <AmountInput
            required
            data-testid="own-money-amount"
            value={draft.amount}
            onText={amount => change({ amount })}
          />
        </FieldLabel>
        <FieldLabel label={t('date')}>
          <DateInput
            required
            data-testid="own-money-date"
            value={draft.date}
            onChange={({ target }) => change({ date: target.value })}
          />
        </FieldLabel>
        <FieldLabel label={t('ref')} className="sm:col-span-full">
          <input
            dir="auto"
            data-testid="own-money-ref"
            value={draft.ref}
            onChange={({ target }) => change({ ref: target.value })}
            className={inputCls}
          />
        </FieldLabel>
      </div>
    </Form>
  )
}
