import { useState } from 'react'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { Form } from '../../foundation/forms/Form'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { inputCls } from '../../foundation/kit/theme'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { shownPerson } from '../../foundation/text/names'
import { num, SAR } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { hrText } from '../texts'
import type { MoneyEntry } from './payStatement'
import { entryAmount, entryLabel } from './printEmployeeStatement'

export interface Award {
  id: string
  type: 'bonus' | 'penalty'
  amount: number
  details: string
}

export interface MoneyLedgerProps {
  ledger: MoneyEntry[]
  /** Absent for whoever looks at his own page. */
  onAward?: (award: Award) => Promise<unknown>
  onTakeBack?: (entry: MoneyEntry) => Promise<unknown>
}

/** What was advanced, awarded and fined, and the form for the next bonus or penalty. */
export function MoneyLedger({ ledger, onAward, onTakeBack }: MoneyLedgerProps) {
  const { t, lang } = useLanguage()
  return (
    <DashCard title={t('bonuses_penalties_ledger')} testId="emp-ledger">
      {onAward && <AwardForm onAward={onAward} />}
      {ledger.length === 0 && <EmptyNote text={t('no_requests_yet')} />}
      <ul className="max-h-80 divide-y divide-slate-100 overflow-y-auto">
        {ledger.map(entry => (
          <li key={entry.id} className="flex min-h-11 flex-wrap items-center gap-x-3 py-1 text-sm">
            <span className="min-w-0 flex-1 basis-40">
              {entryLabel(entry, t)}
              <span className="block break-words text-slate-500 text-xs">
                {[
                  ltr(entry.date || '-'),
                  entry.left !== undefined &&
                    entry.left !== entry.amount &&
                    fillTemplate(hrText(lang, 'left_of'), { amount: ltr(SAR(entry.amount)) }),
                  entry.details,
                  shownPerson(entry.signed_by, lang),
                ]
                  .flatMap(words => (words ? [apart(words)] : []))
                  .join(' · ')}
              </span>
            </span>
            <span className={`tabular-nums ${entry.type === 'bonus' ? 'text-emerald-700' : 'text-rose-700'}`}>
              {entryAmount(entry)}
            </span>
            {onTakeBack && isAward(entry) && entry.status === 'approved' && (
              <CrudRowActions id="emp-award" row={entry} actions={[]} onDelete={onTakeBack} />
            )}
          </li>
        ))}
      </ul>
    </DashCard>
  )
}

/** Whether it was written here: fines and advances have their own ways. */
const isAward = ({ source, type }: MoneyEntry) => source === 'hr_requests' && type !== 'advance'

function AwardForm({ onAward }: Required<Pick<MoneyLedgerProps, 'onAward'>>) {
  const { t } = useLanguage()
  const [type, setType] = useState<Award['type']>('bonus')
  const [entry, setEntry] = useState(() => ({ id: uid(), amount: '', details: '' }))
  const isBonus = type === 'bonus'
  return (
    <Form
      id="emp-award"
      recordName={`${t(isBonus ? 'req_bonus' : 'req_penalty')} (${SAR(entry.amount)})`}
      incomplete={!(num(entry.amount) > 0)}
      saveLabel={t(isBonus ? 'add_bonus' : 'add_penalty')}
      danger={!isBonus}
      onSave={async () => {
        const saved = await onAward({ ...entry, type, amount: num(entry.amount), details: entry.details.trim() })
        if (saved) setEntry({ id: uid(), amount: '', details: '' })
        return saved
      }}
      className="mb-3 border-slate-100 border-b pb-3"
    >
      <div className="mb-3 grid gap-2 sm:grid-cols-[auto_8rem_1fr]">
        <select
          data-testid="emp-award-type"
          aria-label={t('request_type')}
          value={type}
          onChange={({ target }) => setType(target.value === 'penalty' ? 'penalty' : 'bonus')}
          className={inputCls}
        >
          <option value="bonus">{t('req_bonus')}</option>
          <option value="penalty">{t('req_penalty')}</option>
        </select>
        <AmountInput
          // The next one isn't wrong before anybody typed it.
          key={entry.id}
          signed // -100 is no bonus of 100
          required
          data-testid="emp-award-amount"
          aria-label={t('amount_label')}
          placeholder={t('amount_label')}
          value={entry.amount}
          onText={amount => setEntry(current => ({ ...current, amount }))}
        />
        <input
          data-testid="emp-award-details"
          aria-label={t('request_details')}
          placeholder={t('request_details')}
          value={entry.details}
          onChange={({ target }) => setEntry(current => ({ ...current, details: target.value }))}
          className={inputCls}
        />
      </div>
    </Form>
  )
}
