import type { Cheque } from '../../foundation/backend/schema'
import { daysBetween } from '../../foundation/charts/series'
import { num, roundMoney, textOf } from '../../foundation/text/numbers'

type Status = Cheque['status']
type Direction = Cheque['direction']

/**
 * Where a cheque can go from each status: one received is cleared once the bank has it, one issued never lies there. One that
 * bounced, also after its money had moved, is presented again. The database holds to the same in `move_cheque`.
 */
export const CHEQUE_TRANSITIONS: Record<Direction, Partial<Record<Status, Status[]>>> = {
  in: {
    pending: ['deposited', 'bounced', 'cancelled'],
    deposited: ['cleared', 'bounced'],
    cleared: ['bounced'],
    bounced: ['deposited'],
  },
  out: { pending: ['cleared', 'bounced', 'cancelled'], cleared: ['bounced'], bounced: ['pending'] },
}

export const canMoveCheque = ({ direction, status }: Pick<Cheque, 'direction' | 'status'>, to: Status): boolean =>
  CHEQUE_TRANSITIONS[direction][status]?.includes(to) ?? false

const SOON_DAYS = 7

/** How a cheque that still lies here stands to its day; the others need no attention. */
export type ChequeUrgency = 'overdue' | 'due' | 'soon' | 'later' | 'closed' | 'deposited'

export function chequeUrgency({ status, due_date }: Pick<Cheque, 'status' | 'due_date'>, today: string): ChequeUrgency {
  if (status === 'deposited') return 'deposited'
  if (status !== 'pending') return 'closed'
  const days = daysBetween(today, due_date)
  if (days < 0) return 'overdue'
  if (days === 0) return 'due'
  return days <= SOON_DAYS ? 'soon' : 'later'
}

export const needsAttention = (urgency: ChequeUrgency): boolean => ['overdue', 'due', 'soon'].includes(urgency)

/** What the cheques whose money hasn't moved come to, and how many need attention. */
export function chequeSummary(cheques: readonly Cheque[], today: string) {
  const open = cheques.filter(({ status }) => status === 'pending' || status === 'deposited')
  const sum = (of: Direction) =>
    roundMoney(open.reduce((total, { direction, amount }) => total + (direction === of ? amount : 0), 0))
  return {
    inAmount: sum('in'),
    outAmount: sum('out'),
    urgentCount: open.filter(cheque => needsAttention(chequeUrgency(cheque, today))).length,
    bounced: cheques.filter(({ status }) => status === 'bounced').length,
  }
}

export type ChequeFault = 'direction' | 'cheque_no' | 'party' | 'amount' | 'due' | 'due_before_issue' | 'duplicate'

const keyOf = (values: { [Field in 'direction' | 'cheque_no' | 'bank_name']?: unknown }) =>
  JSON.stringify([
    textOf(values.direction),
    textOf(values.cheque_no).trim(),
    textOf(values.bank_name).trim().toLowerCase(),
  ])

/** What is wrong with a cheque that somebody writes down; `id` is that of a cheque being edited. */
export function validateCheque(
  values: Record<string, unknown>,
  cheques: readonly Cheque[],
  id?: string,
): ChequeFault | null {
  const [issued, due] = [textOf(values.issue_date), textOf(values.due_date)]
  if (values.direction !== 'in' && values.direction !== 'out') return 'direction'
  if (!textOf(values.cheque_no).trim()) return 'cheque_no'
  if (!textOf(values.party_name).trim()) return 'party'
  if (!(roundMoney(num(values.amount)) > 0)) return 'amount'
  if (!/^\d{4}-\d{2}-\d{2}/.test(due)) return 'due'
  if (issued && due < issued) return 'due_before_issue'
  const key = keyOf(values)
  return cheques.some(cheque => cheque.id !== id && keyOf(cheque) === key) ? 'duplicate' : null
}
