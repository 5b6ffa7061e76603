import { useState } from 'react'
import { flushSync } from 'react-dom'
import type { Employee } from '../../foundation/backend/schema'
import { showToast } from '../../foundation/kit/notices/toasts'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import type { DayAnswer } from '../storedDays'
import { attendanceText } from '../texts'
import { type Days, useDays } from '../useDays'
import type { ShiftsInForce } from '../useShiftsInForce'
import { daysToSave, type WantedDay } from './daysToSave'

export interface Sheet extends Omit<Days, 'save'> {
  today: string
  dayOf: (employee: Employee, date: string) => ReturnType<ReturnType<Days['daysOf']>['get']>
  /** Why recorded days that are over are changed. */
  reason: string
  setReason: (reason: string) => void
  /** While something is saved: how far it is. */
  saving: { done: number; total: number } | null
  /** Saves days and tells what wasn't saved; gives how many were. */
  saveDays: (wanted: WantedDay<Employee>[], reason?: string) => Promise<number>
  /** The days that weren't saved along with the others. */
  left: readonly { emp: Employee; date: string }[]
  forgetLeft: () => void
}

/** The attendance of a period, as the sheets show and change it. */
export function useSheet(from: string, to: string, { shiftOn, rulesOf }: ShiftsInForce, only?: string[]): Sheet {
  const { lang } = useLanguage()
  const { acting } = useWorkspace()
  const { save, ...days } = useDays(from, to, only)
  const [reason, setReason] = useState('')
  const [saving, setSaving] = useState<Sheet['saving']>(null)
  const [left, setLeft] = useState<Sheet['left']>([])
  const today = todayISO()
  const dayOf: Sheet['dayOf'] = ({ id }, date) => days.daysOf(id).get(date)

  async function saveDays(wanted: WantedDay<Employee>[], given = reason.trim()): Promise<number> {
    const known = { today, reason: given, me: acting?.id, paid: days.paid, shiftOn, rulesOf, dayOf }
    const { days: sent, refused } = daysToSave(wanted, known)
    for (const why of new Set(refused.map(day => day.why))) showToast(attendanceText(lang, why))

    let answers: DayAnswer[] = []
    if (sent.length > 0) {
      setSaving({ done: 0, total: sent.length })
      answers = (await save(sent, { onDone: done => setSaving({ done, total: sent.length }) })) ?? []
      // Whoever pressed a button can have the focus back at once.
      flushSync(() => setSaving(null))
      if (answers.some(({ saved }) => !saved)) showToast(attendanceText(lang, 'changed'))
    }
    const saved = new Set(answers.flatMap(day => (day.saved ? `${day.employee_id} ${day.date}` : [])))
    // One day needs no name: its row is in view.
    setLeft(wanted.length > 1 ? wanted.filter(({ emp, date }) => !saved.has(`${emp.id} ${date}`)) : [])
    return saved.size
  }

  return { ...days, today, dayOf, reason, setReason, saving, saveDays, left, forgetLeft: () => setLeft([]) }
}
