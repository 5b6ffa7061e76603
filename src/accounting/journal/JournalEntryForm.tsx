import { Plus, X } from 'lucide-react'
import { type KeyboardEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { reportText } from '../../foundation/lists/texts'
import { newJournalEntryId, validateJournalLines } from '../../foundation/reference/journal'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { num, SAR } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { CostCentreSelect } from '../CostCentreSelect'
import { DebtPartyInput } from '../DebtPartyInput'
import type { JournalEntryDraft } from '../journalPosting'
import { isDebtAccount } from '../ledgerTools/openingLines'
import { ledgerToolText } from '../ledgerTools/texts'

interface JournalEntryFormProps {
  /** False when nothing was posted. */
  onPost: (draft: JournalEntryDraft) => Promise<boolean>
  codes: string[]
  nameOf: (code: string) => string
}

interface EntryLine {
  id: string
  account: string
  debit: string
  credit: string
  centre: string
  /** Whose account it is in as well, where it is a debt. */
  party: { name: string; id?: string }
}

const NOBODY = { name: '' }
const newLine = (account = '1000'): EntryLine => ({
  id: uid(),
  account,
  debit: '',
  credit: '',
  centre: '',
  party: NOBODY,
})

const GRID = 'grid grid-cols-2 gap-2 sm:grid-cols-[minmax(0,1fr)_7.5rem_7.5rem_11rem_2rem]'

/** An entry that no document speaks for. It can't be changed once it is posted. */
export function JournalEntryForm({ onPost, codes, nameOf }: JournalEntryFormProps) {
  const { t, lang } = useLanguage()
  // The same one however often it is sent, so that an answer that got lost doesn't post it twice.
  const [id] = useState(newJournalEntryId)
  const [date, setDate] = useState(todayISO)
  const [memo, setMemo] = useState('')
  const [lines, setLines] = useState(() => [newLine(), newLine('4000')])
  const list = useRef<HTMLDivElement>(null)
  const sums = validateJournalLines(lines)

  const setLine = (id: string, changes: Partial<EntryLine>) =>
    setLines(all => all.map(line => (line.id === id ? { ...line, ...changes } : line)))

  const focusLine = (at: number) => list.current?.querySelectorAll<HTMLElement>('[data-account]').item(at)?.focus()
  function addLine() {
    flushSync(() => setLines(all => [...all, newLine()]))
    focusLine(lines.length)
  }
  function removeLine(at: number) {
    flushSync(() => setLines(all => all.filter((_, other) => other !== at)))
    focusLine(Math.min(at, lines.length - 2))
  }

  /** Enter goes on to the next line, and leaves the last one for the button once the entry balances. */
  function goOn(event: KeyboardEvent<HTMLInputElement>, at: number) {
    if (event.key !== 'Enter') return
    event.preventDefault()
    if (at < lines.length - 1) focusLine(at + 1)
    else if (sums.ok) event.currentTarget.form?.querySelector<HTMLElement>('[type="submit"]')?.focus()
    else if (lines[at].debit || lines[at].credit) addLine()
  }

  const post = () =>
    onPost({
      id,
      date,
      memo: memo.trim(),
      source: 'manual',
      lines: lines.map(({ account, debit, credit, centre, party }) => ({
        account,
        debit: num(debit),
        credit: num(credit),
        ...(centre && { cost_center_id: centre }),
        ...(party.name.trim() && { party_name: party.name.trim(), ...(party.id && { party_id: party.id }) }),
      })),
    })

  return (
    <Form
      id="je"
      onSave={post}
      recordName={memo.trim() || t('jr_new')}
      saveLabel={t('jr_post')}
      saveTestId="je-submit"
      // A minus is told at its field.
      incomplete={sums.errors.some(fault => fault !== 'negative')}
      foot={<Totals {...sums} />}
    >
      <div className="grid gap-x-4 sm:grid-cols-[11rem_1fr]">
        <FieldLabel label={t('jr_date')}>
          <DateInput required data-testid="je-date" value={date} onChange={({ target }) => setDate(target.value)} />
        </FieldLabel>
        <FieldLabel label={t('jr_memo')}>
          <input
            // biome-ignore lint/a11y/noAutofocus: the date is there already
            autoFocus
            data-testid="je-memo"
            value={memo}
            onChange={({ target }) => setMemo(target.value)}
            className={inputCls}
          />
        </FieldLabel>
      </div>

      {/* Tells the dialog of a line that was only added or taken away. */}
      <input type="hidden" value={lines.length} />
      <div aria-hidden className={`${GRID} mb-1.5 text-sm font-medium text-slate-600 max-sm:hidden`}>
        <span>{t('jr_account')}</span>
        <span className="text-right">{t('jr_debit')}</span>
        <span className="text-right">{t('jr_credit')}</span>
        <span>{t('cost_center')}</span>
      </div>
      <div ref={list} className="grid gap-2">
        {lines.map((line, at) => (
          <div key={line.id} className={`${GRID} items-center max-sm:rounded-lg max-sm:bg-slate-50 max-sm:p-2`}>
            <select
              data-account
              data-testid={`je-account-${at}`}
              aria-label={t('jr_account')}
              value={line.account}
              onChange={({ target }) => setLine(line.id, { account: target.value, party: NOBODY })}
              className={`${inputCls} max-sm:col-span-2`}
            >
              {codes.map(code => (
                <option key={code} value={code}>
                  {code} — {nameOf(code)}
                </option>
              ))}
            </select>
            <AmountInput
              data-testid={`je-debit-${at}`}
              aria-label={t('jr_debit')}
              placeholder={t('jr_debit')}
              value={line.debit}
              belowZero={ledgerToolText(lang, 'other_side')}
              onText={debit => setLine(line.id, { debit, ...(debit && { credit: '' }) })}
              onKeyDown={event => goOn(event, at)}
            />
            <AmountInput
              data-testid={`je-credit-${at}`}
              aria-label={t('jr_credit')}
              placeholder={t('jr_credit')}
              value={line.credit}
              belowZero={ledgerToolText(lang, 'other_side')}
              onText={credit => setLine(line.id, { credit, ...(credit && { debit: '' }) })}
              onKeyDown={event => goOn(event, at)}
            />
            <div className="flex items-center gap-2 max-sm:col-span-2 sm:contents">
              <CostCentreSelect
                withClosed
                aria-label={t('cost_center')}
                value={line.centre}
                onChange={centre => setLine(line.id, { centre })}
              />
              <button
                type="button"
                data-testid={`je-remove-${at}`}
                aria-label={fillTemplate(reportText(lang, 'remove_line'), { n: at + 1 })}
                disabled={lines.length <= 2}
                onClick={() => removeLine(at)}
                className={iconBtnCls}
              >
                <X aria-hidden className="size-4" />
              </button>
            </div>
            {isDebtAccount(line.account) && (
              <div className="col-span-2 sm:col-span-1">
                <DebtPartyInput
                  account={line.account}
                  placeholder={ledgerToolText(lang, line.account === '1100' ? 'je_customer' : 'je_supplier')}
                  data-testid={`je-party-${at}`}
                  value={line.party.name}
                  onText={(name, _, id) => setLine(line.id, { party: { name, id } })}
                />
              </div>
            )}
          </div>
        ))}
      </div>
      <button type="button" data-testid="je-add-line" onClick={addLine} className={`${secondaryBtnCls} mt-3`}>
        <Plus aria-hidden className="size-4" />
        {t('jr_add_line')}
      </button>
    </Form>
  )
}

/** Both sides, and what is missing between them. */
function Totals({ ok, debit, credit, diff }: ReturnType<typeof validateJournalLines>) {
  const { t } = useLanguage()
  return (
    <div
      data-testid="je-totals"
      className={`flex flex-wrap gap-x-4 rounded-lg px-3 py-1.5 text-sm max-sm:order-first max-sm:w-full sm:ms-auto ${
        ok ? 'bg-emerald-50 text-emerald-900' : 'bg-amber-50 text-amber-950'
      }`}
    >
      <span>
        {t('jr_total_debit')}: {SAR(debit)}
      </span>
      <span>
        {t('jr_total_credit')}: {SAR(credit)}
      </span>
      <strong data-testid="je-diff" data-ok={ok} className="font-semibold">
        {ok ? t('jr_balanced') : `${t('jr_diff')}: ${SAR(Math.abs(diff))}`}
      </strong>
    </div>
  )
}
