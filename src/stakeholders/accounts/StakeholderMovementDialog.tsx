import { useMemo, useState } from 'react'
import type { Stakeholder, StakeholderMovement } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { CheckField } from '../../foundation/forms/CheckField'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FindInput, findAmong } from '../../foundation/forms/FindInput'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { inputCls } from '../../foundation/kit/theme'
import { isIsoDate, todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Bilingual, useLanguage } from '../../foundation/text/language'
import { roundCents, SAR } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { useWorkspace } from '../../foundation/workspace'
import { useBanks, useCanEdit, useParties, useRules } from '../stakeholderTables'
import { partnerText } from '../texts'
import { MOVEMENT_KINDS, movementDirection, PAYMENT_METHODS } from '../vocabulary'
import { needsDualApproval, withdrawalCheck } from './accounts'
import { insertMovement } from './posting'

interface MovementDialogProps {
  /** The stakeholder whose account is open. */
  partyId: string
  onSaved: (movement: StakeholderMovement) => unknown
  onClose: () => void
}

export function StakeholderMovementDialog({ partyId, onSaved, onClose }: MovementDialogProps) {
  const { lang } = useLanguage()
  return (
    <Modal open wide title={partnerText(lang, 'new_movement_title')} onClose={onClose}>
      <MovementForm partyId={partyId} onSaved={onSaved} />
    </Modal>
  )
}

/** What a withdrawal comes to beside what was earned, once that is known. */
function useWithdrawalCheck(partyId: string, date: string, amount: number, isWithdrawal: boolean) {
  const asked = isWithdrawal && partyId !== '' && isIsoDate(date)
  const { figures, retry } = useFigures('stk_withdrawal_basis', asked ? { p_party: partyId, p_date: date } : null)
  return { check: figures && amount > 0 ? withdrawalCheck(figures, amount) : undefined, askAgain: retry }
}

function MovementForm({ partyId, onSaved }: Omit<MovementDialogProps, 'onClose'>) {
  const { lang } = useLanguage()
  const { actorName } = useWorkspace()
  const canPost = useCanEdit()
  const rules = useRules()
  const { rows: parties } = useParties()
  const { rows: banks } = useBanks()
  const [id] = useState(uid)
  const [typed, setTyped] = useState({ amount: '', ref: '', note: '' })
  const [movement, setMovement] = useState({
    party_id: partyId,
    entry_date: todayISO(),
    kind: 'withdrawal' as StakeholderMovement['kind'],
    direction: 'debit',
    method: 'cash' as StakeholderMovement['method'],
    bank_account_id: '',
  })
  const [confirmed, setConfirmed] = useState(false)
  const text = (key: Parameters<typeof partnerText>[1], values = {}) => fillTemplate(partnerText(lang, key), values)
  const enter = (changes: Partial<typeof movement>) => setMovement({ ...movement, ...changes })

  const { party_id, entry_date, kind, method } = movement
  const amount = roundCents(typed.amount)
  const isWithdrawal = kind === 'withdrawal'
  const { check, askAgain } = useWithdrawalCheck(party_id, entry_date, amount, isWithdrawal)
  const isLarge = isWithdrawal && needsDualApproval(amount, rules)
  const waits = isLarge || check?.over === true || !canPost
  const accounts = banks.filter(bank => bank.party_id === party_id)
  const find = useMemo(() => findAmong(activeParties(parties)), [parties])

  async function save() {
    const saved = await insertMovement({
      id,
      party_id,
      entry_date,
      kind,
      method,
      amount,
      direction: movementDirection(kind, movement.direction),
      bank_account_id: (method === 'bank' && movement.bank_account_id) || null,
      ref: typed.ref.trim() || null,
      note: typed.note.trim() || null,
      status: waits ? 'pending' : 'posted',
      created_by: actorName,
      approved_by: waits ? null : actorName,
    })
    if (saved) onSaved(saved)
    // A colleague can have paid out something meanwhile.
    else askAgain()
    return saved
  }

  const textInput = (key: 'ref' | 'note', label: string, required = false) => (
    <FieldLabel label={label}>
      <input
        data-testid={`stk-move-${key}`}
        required={required}
        value={typed[key]}
        onChange={({ target }) => setTyped({ ...typed, [key]: target.value })}
        className={inputCls}
      />
    </FieldLabel>
  )
  const choice = (
    key: 'kind' | 'direction' | 'method' | 'bank_account_id',
    label: string,
    choices: Record<string, Bilingual | string>,
  ) => (
    <FieldLabel label={label}>
      <ChoiceSelect
        data-testid={`stk-move-${key}`}
        choices={choices}
        value={movement[key]}
        onChoose={value => enter({ [key]: value })}
      />
    </FieldLabel>
  )

  return (
    <Form
      id="stk-move"
      recordName={MOVEMENT_KINDS[kind][lang]}
      saveLabel={text(waits ? 'send_for_approval' : 'save_and_post')}
      onSave={save}
      incomplete={
        !party_id ||
        !(amount > 0) ||
        !entry_date ||
        // What it is measured by is on its way.
        (isWithdrawal && !check) ||
        (check?.over === true && !(confirmed && typed.note.trim()))
      }
    >
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={text('stakeholder')}>
          <FindInput
            data-testid="stk-move-party"
            required
            value={party_id}
            nameOf={id => parties.find(party => party.id === id)?.name}
            find={find}
            onFound={party_id => enter({ party_id, bank_account_id: '' })}
          />
        </FieldLabel>
        <FieldLabel label={text('date')}>
          <DateInput
            data-testid="stk-move-date"
            required
            value={entry_date}
            onChange={({ target }) => enter({ entry_date: target.value })}
          />
        </FieldLabel>
        {choice('kind', text('movement'), MOVEMENT_KINDS)}
        {kind === 'adjustment' &&
          choice('direction', text('direction'), { credit: text('in_favour'), debit: text('against') })}
        <FieldLabel label={text('amount')}>
          <AmountInput
            data-testid="stk-move-amount"
            required
            value={typed.amount}
            onText={amount => setTyped({ ...typed, amount })}
          />
        </FieldLabel>
        {choice('method', text('payment'), PAYMENT_METHODS)}
        {method === 'bank' &&
          choice('bank_account_id', text('his_bank'), {
            '': '—',
            ...Object.fromEntries(
              accounts.map(({ id, bank, iban, account_no }) => [
                id,
                [bank, iban || account_no].filter(Boolean).join(' '),
              ]),
            ),
          })}
        {textInput('ref', text('reference'))}
        {textInput('note', text('details'), check?.over)}
      </div>
      <div data-testid="stk-move-check" className="grid gap-2">
        {check && (
          <p className="text-slate-600 text-sm">
            {text('drawn', { drawn: SAR(check.drawn), entitled: SAR(check.entitled) })}
          </p>
        )}
        {check?.over && (
          <Notice tone="risk" testId="stk-move-over">
            {text('over', { excess: SAR(check.excess) })}
          </Notice>
        )}
        {check?.negative && <Notice tone="warn">{text('negative', { amount: SAR(-check.balanceAfter) })}</Notice>}
        {isLarge && (
          <Notice tone="warn" testId="stk-move-large">
            {text('two_people')}
          </Notice>
        )}
        {check?.over && (
          <CheckField
            label={text('confirm_over')}
            testId="stk-move-confirm"
            checked={confirmed}
            onChange={setConfirmed}
          />
        )}
        {/* What he paid is a cost of the company, whether its money moves or not. */}
        {(method !== 'other' || kind === 'expense_paid') && (
          <p className="text-slate-600 text-sm leading-6">{text(NOTES[kind] ?? 'account_only')}</p>
        )}
        {!canPost && <Notice tone="info">{text('cannot_post')}</Notice>}
      </div>
    </Form>
  )
}

/** What follows from a movement beside the account, where it isn’t the same as for the others. */
const NOTES: Partial<Record<StakeholderMovement['kind'], 'moves_money' | 'his_expense'>> = {
  withdrawal: 'moves_money',
  contribution: 'moves_money',
  expense_paid: 'his_expense',
}

const activeParties = (parties: readonly Stakeholder[]) =>
  parties.filter(({ active }) => active).map(({ id, name }) => ({ value: id, label: name }))
