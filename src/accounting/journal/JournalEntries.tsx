import { ChevronDown, Undo2 } from 'lucide-react'
import { useState } from 'react'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { roundCents, SAR } from '../../foundation/text/numbers'
import { wholeCodes } from '../../foundation/text/wholeCodes'
import { memoIn } from '../storedWords'
import { AccountAmounts } from './AccountAmounts'
import type { PostedEntry } from './jsonColumns'
import { journalText, sourceName } from './texts'

interface JournalEntriesProps {
  entries: PostedEntry[]
  /** Of each entry what was posted on this account is shown, which sums up to its balance. */
  account?: string
  nameOf: (code: string) => string
  canPost: boolean
  onReverse: (entry: PostedEntry, wasRight: boolean) => Promise<boolean>
}

const amountOn = ({ amount, lines }: PostedEntry, account?: string): number =>
  account
    ? roundCents(lines.reduce((sum, line) => (line.account === account ? sum + line.debit - line.credit : sum), 0))
    : amount

/** The entries, each of which opens to its lines. */
export function JournalEntries({ entries, account, nameOf, canPost, onReverse }: JournalEntriesProps) {
  const { t, lang } = useLanguage()
  const [open, setOpen] = useState('')

  return (
    <ul className="divide-y divide-slate-100 text-sm">
      {entries.map(entry => {
        const isOpen = entry.id === open
        return (
          <li key={entry.id}>
            <button
              type="button"
              data-testid={`je-row-${entry.id}`}
              aria-expanded={isOpen}
              onClick={() => setOpen(isOpen ? '' : entry.id)}
              className="flex w-full cursor-pointer items-center gap-3 px-4 py-2 text-start hover:bg-slate-50"
            >
              <span className="min-w-0 grow">
                <span className="block break-words text-slate-900">
                  <bdi>{wholeCodes(memoIn(lang, entry.memo || entry.id, entry.source))}</bdi>
                </span>
                <span className="block text-slate-600 text-xs leading-5">
                  {ltr(entry.entry_date.slice(0, 10))} · <bdi>{sourceName(lang, entry.source)}</bdi>
                </span>
              </span>
              {entry.reversed && (
                <span data-testid={`je-reversed-${entry.id}`}>
                  <Badge tone="warn" text={t('jr_reversed')} />
                </span>
              )}
              <span className="whitespace-nowrap font-semibold text-slate-900">{SAR(amountOn(entry, account))}</span>
              <ChevronDown
                aria-hidden
                className={`size-4 shrink-0 text-slate-500 transition-transform ${isOpen ? 'rotate-180' : ''}`}
              />
            </button>
            {isOpen && (
              <div data-testid={`je-lines-${entry.id}`} className="px-4 pb-3">
                <div className="overflow-clip rounded-lg border border-slate-200">
                  <AccountAmounts
                    id="je-line"
                    rows={entry.lines}
                    nameOf={nameOf}
                    totalLabel={`${t('jr_total_debit')} / ${t('jr_total_credit')}`}
                    totals={{ debit: entry.amount, credit: entry.amount }}
                  />
                </div>
                {canPost && entry.reversible && (
                  <div className="mt-2 flex flex-wrap gap-2">
                    <StepButton
                      testId={`je-reverse-${entry.id}`}
                      onStep={() => onReverse(entry, false)}
                      look={`${secondaryBtnCls} ${compactBtnCls}`}
                    >
                      <Undo2 aria-hidden className="size-4" />
                      {t('jr_reverse')}
                    </StepButton>
                    {entry.source === 'manual' && entry.entry_date.slice(0, 7) < todayISO().slice(0, 7) && (
                      <StepButton
                        testId={`je-end-${entry.id}`}
                        onStep={() => onReverse(entry, true)}
                        look={`${secondaryBtnCls} ${compactBtnCls}`}
                      >
                        {journalText(lang, 'reverse_today')}
                      </StepButton>
                    )}
                  </div>
                )}
              </div>
            )}
          </li>
        )
      })}
    </ul>
  )
}
