/*
 * Edits one stakeholder together with the shares held from a chosen day and the bank accounts, or
 * enters a new one. The form keeps drafts of the three apart and saves them in turn: first the
 * party, whose id the others need, then a share row if its figures changed, then an account if a
 * bank was typed. A failed step stops those after it, but what was saved before stays. Accounts
 * can also be added and deleted at once, without saving the form.
 */
import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { Stakeholder } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { CheckField } from '../../foundation/forms/CheckField'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { StepButton } from '../../foundation/forms/StepButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { compactBtnCls, iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { num, textOf } from '../../foundation/text/numbers'
import { percentText } from '../percentColumn'
import { shareAsOf } from '../shares'
import { useBanks, useParties, useShares } from '../stakeholderTables'
import { partnerText } from '../texts'
import { STAKEHOLDER_KINDS } from '../vocabulary'

type TextField = 'id_no' | 'cr_no' | 'phone' | 'email'
/**
 * Drives both the inputs that are drawn and the fields that saveParty trims, so a field added here
 * is shown and saved alike.
 */
const TEXTS: readonly TextField[] = ['id_no', 'cr_no', 'phone', 'email']
const FIGURES = ['ownership_pct', 'profit_pct', 'capital_amount'] as const
/**
 * Its type also makes kind, name and active certain in the form's values, so saveParty can trim
 * the name without a check.
 */
const NEW_PARTY = { kind: 'partner' as Stakeholder['kind'], name: '', active: true }
const NO_ACCOUNT = { bank: '', holder: '', iban: '', account_no: '' }

interface StakeholderEditorProps {
  party?: Stakeholder
  onClose: () => void
}

export function StakeholderEditor({ party, onClose }: StakeholderEditorProps) {
  const { lang } = useLanguage()
  return (
    <Modal open wide title={partnerText(lang, party ? 'edit_party' : 'new_party')} onClose={onClose}>
      <EditorForm party={party} />
    </Modal>
  )
}

function EditorForm({ party }: Pick<StakeholderEditorProps, 'party'>) {
  const { lang } = useLanguage()
  const parties = useParties()
  const shares = useShares()
  const banks = useBanks()
  const today = todayISO()
  // Taken from the party once, when the form mounts. Rows that are loaded again later don't
  // overwrite what was typed.
  const [values, setValues] = useState<Partial<Stakeholder> & typeof NEW_PARTY>(party ?? NEW_PARTY)
  const [account, setAccount] = useState(NO_ACCOUNT)
  const [from, setFrom] = useState(today)
  // Holds just the figures somebody touched. An absent key falls back to the stored figure, while
  // an empty string is a figure that was cleared and stays empty.
  const [typed, setTyped] = useState<Partial<Record<(typeof FIGURES)[number], string>>>({})
  // Somebody new whose shares weren't saved is there already when the form is sent again.
  const [savedId, setSavedId] = useState(party?.id)
  // What held on the chosen day: whoever corrects one of its figures leaves the others as they were.
  const heldThen = savedId ? shareAsOf(shares.rows, savedId, from) : undefined
  // For a day before the first share, today's figures fill the inputs as a proposal. heldThen
  // stays undefined in that case, which is how saveShare knows that a row is still needed for that
  // day. Somebody new has neither, so the inputs start out blank.
  const held = heldThen ?? (party && shareAsOf(shares.rows, party.id, today))
  // Follows the chosen day until it is typed over: with 40 held from January and 60 from May,
  // moving the day from June to March turns an untouched 60 into 40.
  const figure = (key: (typeof FIGURES)[number]) => typed[key] ?? textOf(held?.[key])
  const text = (key: Parameters<typeof partnerText>[1]) => partnerText(lang, key)
  const enter = (changes: Partial<Stakeholder>) => setValues({ ...values, ...changes })
  const own = <Row extends { party_id: string }>(rows: Row[]) => rows.filter(({ party_id }) => party_id === party?.id)

  // Answers the id under which the party is stored, or null if saving failed. The id is the link
  // to the next steps, since share and account rows carry it as party_id.
  async function saveParty(): Promise<string | null> {
    // Text that is empty or just spaces is stored as null, so "not given" has a single form in the
    // table.
    const orNull = (value: string | null | undefined) => value?.trim() || null
    const { kind, name, active, name_en, address, notes, joined_on, exit_on } = values
    const entered = {
      kind,
      active,
      name: name.trim(),
      joined_on: joined_on || null,
      exit_on: exit_on || null,
      name_en: orNull(name_en),
      address: orNull(address),
      notes: orNull(notes),
      ...Object.fromEntries(TEXTS.map(key => [key, orNull(values[key])])),
    }
    // Looks at savedId and not at the party prop: after a new party was inserted but its share
    // failed, sending again updates that row instead of inserting a second one.
    if (savedId) return (await parties.updateRow(savedId, entered)) ? savedId : null
    const saved = await parties.insertRow(entered)
    if (saved) setSavedId(saved.id)
    return saved?.id ?? null
  }

  /** A row that nobody changed would cut off a later correction of the one before. */
  async function saveShare(party_id: string): Promise<boolean> {
    // Compares as text, just as the inputs show the figures. If 60 is held and only the phone was
    // edited, nothing differs and no row is written. Without a row for the day the figures count
    // as changed, even when they are today's proposal.
    const isChanged = !heldThen || FIGURES.some(key => figure(key) !== textOf(held?.[key]))
    // Nothing to write counts as success, because false would keep save from going on to the
    // account.
    if (!isChanged || FIGURES.every(key => figure(key) === '')) return true
    const entered = {
      party_id,
      effective_from: from,
      note: null,
      ownership_pct: num(figure('ownership_pct')),
      profit_pct: num(figure('profit_pct')),
      capital_amount: num(figure('capital_amount')),
    }
    // A row that begins on the chosen day is corrected in place; otherwise a new one begins there
    // and the earlier stays as history. With a row from 2026-01-01, choosing that day updates it,
    // and choosing 2026-05-01 inserts another. The slice leaves just the date for comparing with
    // the input's value.
    return heldThen?.effective_from.slice(0, 10) === from
      ? shares.updateRow(heldThen.id, entered)
      : (await shares.insertRow(entered)) !== null
  }

  // The draft is cleared only once it is stored. A failure keeps what was typed, and a success
  // leaves no bank name behind that would make the next save add the account again. The first
  // account somebody gets becomes the default.
  async function addAccount(party_id: string): Promise<boolean> {
    const { bank, holder, iban, account_no } = account
    const saved = await banks.insertRow({
      party_id,
      bank: bank.trim(),
      holder: holder || null,
      iban: iban || null,
      account_no: account_no || null,
      is_default: own(banks.rows).length === 0,
    })
    if (saved) setAccount(NO_ACCOUNT)
    return saved !== null
  }

  // The order matters: each step runs only if the one before succeeded, and a blank bank name
  // means that there is no account to add.
  async function save(): Promise<boolean> {
    const id = await saveParty()
    return id !== null && (await saveShare(id)) && (!account.bank.trim() || (await addAccount(id)))
  }

  // This and the two helpers below are called as plain functions. As components defined in here
  // they would be new types at each render, and React would remount the input and lose the focus
  // while typing.
  const textInput = (key: TextField) => (
    <FieldLabel key={key} label={text(key)}>
      <input
        data-testid={`stk-party-${key}`}
        dir="ltr"
        value={values[key] ?? ''}
        onChange={({ target }) => enter({ [key]: target.value })}
        className={inputCls}
      />
    </FieldLabel>
  )
  const dateInput = (key: 'joined_on' | 'exit_on') => (
    <FieldLabel label={text(key)}>
      <DateInput
        data-testid={`stk-party-${key}`}
        value={values[key]}
        onChange={({ target }) => enter({ [key]: target.value })}
      />
    </FieldLabel>
  )
  // Only the two percentages are held against 100; capital is an amount and may be larger.
  const figureInput = (key: (typeof FIGURES)[number], label: string) => (
    <FieldLabel label={label} error={key !== 'capital_amount' && num(figure(key)) > 100 && text('over_100')}>
      <AmountInput
        data-testid={`stk-party-${key}`}
        value={figure(key)}
        onText={text => setTyped({ ...typed, [key]: text })}
      />
    </FieldLabel>
  )

  // The name has a pattern besides being required, because required alone accepts spaces, which
  // saveParty would trim to an empty name. Accounts are offered only for a party that was passed
  // in; for somebody new a notice stands in their place.
  return (
    <Form id="stk-party" recordName={values.name} onSave={save}>
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={text('name')}>
          <input
            data-testid="stk-party-name"
            required
            pattern=".*\S.*"
            value={values.name}
            onChange={({ target }) => enter({ name: target.value })}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={text('type')}>
          <ChoiceSelect
            data-testid="stk-party-kind"
            choices={STAKEHOLDER_KINDS}
            value={values.kind}
            onChoose={kind => enter({ kind })}
          />
        </FieldLabel>
        {TEXTS.map(textInput)}
        {dateInput('joined_on')}
        {dateInput('exit_on')}
      </div>

      <h3 className="font-semibold text-slate-900">{text('shares_section')}</h3>
      <p className="mb-2 text-slate-600 text-xs leading-5">{text('shares_hint')}</p>
      <div className="grid gap-x-4 sm:grid-cols-4">
        <FieldLabel label={text('effective_from')}>
          <DateInput
            data-testid="stk-party-from"
            required
            value={from}
            onChange={({ target }) => setFrom(target.value)}
          />
        </FieldLabel>
        {figureInput('ownership_pct', text('ownership_pct'))}
        {figureInput('profit_pct', text('profit_pct'))}
        {figureInput('capital_amount', text('capital'))}
      </div>
      <ul data-testid="stk-party-history" className="mb-4 text-slate-600 text-sm">
        {own(shares.rows)
          .toReversed()
          .map(({ id, effective_from, ownership_pct, profit_pct }) => (
            <li key={id}>
              {ltr(`${effective_from.slice(0, 10)}: ${percentText(ownership_pct)} / ${percentText(profit_pct)}`)}
            </li>
          ))}
      </ul>

      <h3 className="mb-2 font-semibold text-slate-900">{text('banks_section')}</h3>
      {party ? (
        <BankAccounts party={party.id} account={account} onAccount={setAccount} onAdd={() => addAccount(party.id)} />
      ) : (
        <Notice tone="info" className="mb-4">
          {text('save_first')}
        </Notice>
      )}
      <FieldLabel label={text('notes')}>
        <textarea
          data-testid="stk-party-notes"
          rows={2}
          value={values.notes ?? ''}
          onChange={({ target }) => enter({ notes: target.value })}
          className={inputCls}
        />
      </FieldLabel>
      <CheckField
        label={text('active')}
        testId="stk-party-active"
        checked={values.active}
        onChange={active => enter({ active })}
      />
    </Form>
  )
}

interface BankAccountsProps {
  party: string
  /** The one that is being entered. */
  account: typeof NO_ACCOUNT
  /**
   * Gets the whole draft, not a single field. The draft lives in the form above, so that saving
   * the form can also store an account whose add button wasn't pressed.
   */
  onAccount: (account: typeof NO_ACCOUNT) => void
  onAdd: () => Promise<unknown>
}

/** The accounts to which somebody is paid. */
function BankAccounts({ party, account, onAccount, onAdd }: BankAccountsProps) {
  const { lang } = useLanguage()
  const banks = useBanks()
  // Read from the table and not handed down, so the list follows the rows as accounts are added or
  // deleted.
  const own = banks.rows.filter(({ party_id }) => party_id === party)
  const text = (key: Parameters<typeof partnerText>[1]) => partnerText(lang, key)
  // An account shows its IBAN, or its account number where it has none. Deleting acts on the table
  // directly, so closing the form without saving doesn't bring an account back. The add button
  // waits for a bank name, the same condition under which the form's own save adds one.
  return (
    <>
      <ul className="mb-2 divide-y divide-slate-100 text-sm">
        {own.map(({ id, bank, iban, account_no, holder }) => (
          <li key={id} className="flex items-center gap-3">
            <bdi>{bank}</bdi>
            <bdi dir="ltr">{iban || account_no}</bdi>
            <bdi className="min-w-0 grow text-slate-600">{holder}</bdi>
            <StepButton
              testId={`stk-bank-delete-${id}`}
              aria-label={text('delete_account')}
              onStep={() => banks.deleteRow(id)}
              look={iconBtnCls}
            >
              <Trash2 aria-hidden className="size-4" />
            </StepButton>
          </li>
        ))}
      </ul>
      <div className="grid gap-x-4 sm:grid-cols-4">
        {(['bank', 'holder', 'iban', 'account_no'] as const).map(key => (
          <FieldLabel key={key} label={text(key)}>
            <input
              data-testid={`stk-bank-${key}`}
              dir="auto"
              value={account[key]}
              onChange={({ target }) => onAccount({ ...account, [key]: target.value })}
              className={inputCls}
            />
          </FieldLabel>
        ))}
      </div>
      <StepButton
        testId="stk-bank-add"
        disabled={!account.bank.trim()}
        onStep={onAdd}
        look={`${secondaryBtnCls} ${compactBtnCls} mb-4`}
      >
        {text('add')}
      </StepButton>
    </>
  )
}
