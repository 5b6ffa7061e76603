import { X } from 'lucide-react'
import type { ClipboardEvent } from 'react'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { iconBtnCls, inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { DebtPartyInput } from '../DebtPartyInput'
import type { DebtAccount, OpeningDebt } from './openingLines'
import { pastedDebts } from './openingLines'
import { ledgerToolText } from './texts'

interface OpeningDebtsProps {
  account: `${DebtAccount}`
  debts: OpeningDebt[]
  onChange: (debts: OpeningDebt[]) => void
}

const NEXT: OpeningDebt = { name: '', amount: '' }

/** Who owed how much when the books began, or to whom the company owed it. The account's balance is their sum. */
export function OpeningDebts({ account, debts, onChange }: OpeningDebtsProps) {
  const { lang } = useLanguage()
  const ofCustomers = account === '1100'
  const howMuch = ledgerToolText(lang, ofCustomers ? 'ob_owes' : 'ob_owed')

  const rows = [...debts, NEXT]
  const change = (at: number, changes: Partial<OpeningDebt>) =>
    onChange(
      rows
        .map((debt, place) => (place === at ? { ...debt, ...changes } : debt))
        .filter(({ name, amount }) => name !== '' || amount !== ''),
    )
  function paste(at: number, event: ClipboardEvent) {
    const pasted = pastedDebts(event.clipboardData.getData('text/plain'))
    if (pasted.length === 0) return // a name alone
    event.preventDefault()
    onChange([...debts.slice(0, at), ...pasted, ...debts.slice(at)])
  }

  return (
    <div data-testid={`jt-ob-${account}-debts`} className="grid gap-1.5">
      {rows.map((debt, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they have no id, and nothing but their values
        <div key={at} className="flex items-center gap-1.5">
          <div className="min-w-0 grow">
            <DebtPartyInput
              account={account}
              data-testid={`jt-ob-${account}-name-${at}`}
              value={debt.name}
              onText={(name, _, id) => change(at, { name, id })}
              onPaste={event => paste(at, event)}
            />
          </div>
          <AmountInput
            data-testid={`jt-ob-${account}-amount-${at}`}
            aria-label={`${howMuch}: ${debt.name}`}
            placeholder={howMuch}
            required={debt.name !== ''}
            signed
            value={debt.amount}
            onText={amount => change(at, { amount })}
            className={`${inputCls} w-28! px-2! sm:w-36!`}
          />
          <button
            type="button"
            aria-label={`${ledgerToolText(lang, 'ob_remove')}: ${debt.name}`}
            onClick={() => onChange(debts.filter((_, place) => place !== at))}
            className={`${iconBtnCls} ${at === debts.length ? 'invisible' : ''}`}
          >
            <X aria-hidden className="size-4" />
          </button>
        </div>
      ))}
      {debts.length === 0 && <p className="text-slate-600 text-xs leading-5">{ledgerToolText(lang, 'ob_paste')}</p>}
    </div>
  )
}
