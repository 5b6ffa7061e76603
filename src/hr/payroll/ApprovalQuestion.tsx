import type { ReactNode } from 'react'
import { tabName } from '../../foundation/access/tabs'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { calledAmong } from '../../foundation/records/namesakes'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { payrollText } from './texts'

/** What a run must not do unasked, with whom it concerns and how much or since when. The server too insists on `again` and `short`. */
export interface Doubt {
  code:
    | 'early'
    | 'again'
    | 'opened'
    | 'joined'
    | 'left'
    | 'last_days'
    | 'uninsured'
    | 'forgiven'
    | 'unsettled'
    | 'away'
    | 'not_begun'
    | 'unrecorded'
    | 'open'
    | 'unread'
    | 'recount'
    | 'short'
  people: {
    id: string
    name: string
    amount?: number
    last_day?: string
    hire_date?: string | null
    date?: string
    dates?: string[]
  }[]
}

/** Where it can be put right. */
const MENDED_IN: { [Code in Doubt['code']]?: 'offboarding' | 'attendance' } = {
  unsettled: 'offboarding',
  away: 'offboarding',
  unrecorded: 'attendance',
  open: 'attendance',
  unread: 'attendance',
  recount: 'attendance',
}

/** The first day that is named among what is put right there. */
const firstDay = (doubts: readonly Doubt[], tab: string): string | undefined =>
  doubts
    .filter(({ code }) => MENDED_IN[code] === tab)
    .flatMap(({ people }) => people.flatMap(({ date, dates = [] }) => date ?? dates))
    .sort()[0]

const MOST_DATES = 3

/** What is said beside somebody's name, in lines. Many days are counted. */
function linesBeside({ amount, last_day, hire_date, date, dates }: Doubt['people'][number], lang: Lang) {
  if (amount !== undefined) return [SAR(amount)]
  if (dates && dates.length > MOST_DATES)
    return [fillCounts(payrollText(lang, 'days_from'), { n: dates.length, date: ltr(dates[0]) })]
  const day = last_day ?? date ?? hire_date
  return dates ?? (day ? [day] : [])
}

interface ApprovalQuestionProps {
  month: string
  doubts: Doubt[]
  onApprove: () => Promise<boolean>
  /** Counts days anew that would be paid otherwise by now. */
  recountButton: ReactNode
  onGo: (tab: 'offboarding' | 'attendance', day?: string) => void
  onClose: () => void
}

/** Asks before a run that somebody could regret. */
export function ApprovalQuestion({ month, doubts, onApprove, recountButton, onGo, onClose }: ApprovalQuestionProps) {
  const { t, lang } = useLanguage()
  const { rows: employees } = useSharedTable('employees')
  return (
    <Modal open title={fillTemplate(payrollText(lang, 'ask_title'), { month: ltr(month) })} onClose={onClose}>
      <Form id="payroll-ask" recordName={null} onSave={onApprove} saveLabel={t('approve_payroll')}>
        {doubts.map(({ code, people }, at) => {
          const tab = MENDED_IN[code]
          const isSaidNext = tab === MENDED_IN[doubts[at + 1]?.code]
          return (
            <section key={code} data-testid={`payroll-ask-${code}`} className="mb-4">
              <p className="text-slate-700 text-sm leading-6">{payrollText(lang, `ask_${code}`)}</p>
              <ul className="mt-2 max-h-56 divide-y divide-slate-100 overflow-y-auto rounded-lg border border-slate-200">
                {people.map(person => (
                  <li key={`${person.id} ${person.date}`} className="flex justify-between gap-4 px-3 py-1.5 text-sm">
                    <bdi>{calledAmong(employees, person)}</bdi>
                    <span className="whitespace-nowrap text-end font-medium">
                      {linesBeside(person, lang).map(line => (
                        <bdi key={line} className="block">
                          {line}
                        </bdi>
                      ))}
                    </span>
                  </li>
                ))}
              </ul>
              {code === 'recount' && <span className="me-2 mt-2 inline-block">{recountButton}</span>}
              {tab && !isSaidNext && (
                <button
                  type="button"
                  onClick={() => onGo(tab, firstDay(doubts, tab))}
                  className={`mt-2 ${secondaryBtnCls} ${compactBtnCls}`}
                >
                  {tabName('hr', tab, lang)}
                </button>
              )}
            </section>
          )
        })}
      </Form>
    </Modal>
  )
}
