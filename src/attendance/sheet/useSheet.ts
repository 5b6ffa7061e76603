import { useState } from 'react'
import { flushSync } from 'react-dom'
import type { Employee } from '../../foundation/backend/schema'
import { showToast } from '../../foundation/kit/toasts'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { attendanceText } from '../texts'
import { type Days, useDays } from '../useDays'
import type { ShiftsInForce } from '../useShiftsInForce'
import { daysToSave, type WantedDay } from './daysToSave'

/** How many days a message names. */
const NAMED = 5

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
}

/** The attendance of a period, as the sheets show and change it. */
export function useSheet(from: string, to: string, { shiftOn, employees }: ShiftsInForce, only?: string[]): Sheet {
  const { lang } = useLanguage()
  const { save, ...days } = useDays(from, to, only)
  const [reason, setReason] = useState('')
  const [saving, setSaving] = useState<Sheet['saving']>(null)
  const today = todayISO()
  const dayOf: Sheet['dayOf'] = ({ id }, date) => days.daysOf(id).get(date)

  async function saveDays(wanted: WantedDay<Employee>[], given = reason.trim()): Promise<number> {
    const known = { today, reason: given, paid: days.paid, shiftOn, dayOf }
    const { days: sent, refused } = daysToSave(wanted, known)
    for (const why of refused) showToast(attendanceText(lang, why))
    if (sent.length === 0) return 0

    setSaving({ done: 0, total: sent.length })
    const answers = await save(sent, { onDone: done => setSaving({ done, total: sent.length }) })
    // Whoever pressed a button can have the focus back at once.
    flushSync(() => setSaving(null))
    const changed = answers?.filter(({ saved }) => !saved) ?? []
    if (changed.length > 0) {
      const names = new Map(employees.map(({ id, name }) => [id, name]))
      const named = changed
        .slice(0, NAMED)
        .map(({ employee_id, date }) => `${apart(names.get(employee_id) ?? '…')} ${ltr(date)}`)
      const more = fillTemplate(attendanceText(lang, 'and_more'), { n: changed.length - NAMED })
      const list = [...named, ...(changed.length > NAMED ? [more] : [])].join(lang === 'ar' ? '، ' : ', ')
      showToast(fillTemplate(attendanceText(lang, 'changed'), { days: list }))
    }
    return (answers?.length ?? 0) - changed.length
  }

  return { ...days, today, dayOf, reason, setReason, saving, saveDays }
}
