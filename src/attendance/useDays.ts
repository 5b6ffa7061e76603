import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { supabase } from '../foundation/backend/client'
import { inPieces } from '../foundation/backend/inPieces'
import { readyTenant, tenantContext } from '../foundation/backend/tenantContext'
import { useFresh } from '../foundation/backend/useFresh'
import { tellFailure } from '../foundation/forms/saveMessages'
import { useStore } from '../foundation/store'
import { useWorkspace } from '../foundation/workspace'
import type { DayAnswer, EmptiedDay, PeriodOfDays, SentDay, ShownDay } from './storedDays'

type DaysOfOne = ReadonlyMap<string, ShownDay>
const NO_DAYS: DaysOfOne = new Map()
const NOBODY: ReadonlyMap<string, DaysOfOne> = new Map()

/** Days by employee and date. Whoever has the same days as before keeps the same map, which a large sheet goes by. */
function withDays(known: ReadonlyMap<string, DaysOfOne>, read: readonly ShownDay[]): Map<string, DaysOfOne> {
  const people = new Map<string, Map<string, ShownDay>>()
  for (const day of read) {
    const own = people.get(day.employee_id)
    if (own) own.set(day.date, day)
    else people.set(day.employee_id, new Map([[day.date, day]]))
  }
  return new Map(
    [...people].map(([id, days]) => {
      const before = known.get(id)
      const same =
        before?.size === days.size && [...days].every(([date, day]) => before.get(date)?.version === day.version)
      return [id, same ? before : days]
    }),
  )
}

export interface SaveOptions {
  onDone?: (done: number) => void
  /** Saves them where something else is stored along with them. */
  send?: (days: (SentDay | EmptiedDay)[], by: string) => PromiseLike<{ data: DayAnswer[] | null; error: unknown }>
}

const saveDays: NonNullable<SaveOptions['send']> = (p_days, p_by) =>
  supabase.rpc('save_attendance_days', { p_days, p_by })

/** Every part of the screen that shows days hears what was saved. */
const listeners = new Set<(answers: readonly DayAnswer[]) => void>()

/** Saves days and gives the answers, also for those that somebody else had changed. Null: the user was told why not. */
export async function storeDays(
  sent: (SentDay | EmptiedDay)[],
  by: string,
  { onDone, send = saveDays }: SaveOptions = {},
): Promise<DayAnswer[] | null> {
  const { answers, error } = await inPieces(sent, piece => send(piece, by), { size: 500, onDone })
  const all = answers.flat()
  for (const listener of listeners) listener(all)
  if (error) tellFailure(error)
  return error && all.length === 0 ? null : all
}

/** The attendance of everybody in a period, or only on some days of it, and the way to save days. */
export function useDays(from: string, to: string, only: readonly string[] | null = null) {
  const { actorName } = useWorkspace()
  const company = useStore(tenantContext, () => readyTenant())
  const dates = only?.join() ?? ''
  const question = [company, from, to, dates].join(' ')
  const asked = useRef(question)
  const askedAt = useRef({ question: '', moment: 0 })
  const [{ answered, period, failed }, setAnswer] = useState({
    answered: '',
    period: null as Omit<PeriodOfDays, 'days'> | null,
    failed: false,
  })
  const [days, setDays] = useState<ReadonlyMap<string, DaysOfOne>>(new Map())

  const renew = useCallback(
    async (olderThanMs: number) => {
      const last = askedAt.current
      if (!company || (last.question === question && performance.now() - last.moment < olderThanMs)) return
      askedAt.current = { question, moment: performance.now() }
      asked.current = question
      const p_dates = dates ? dates.split(',') : null
      const { data, error } = await supabase.rpc('attendance_period', { p_from: from, p_to: to, p_dates })
      if (asked.current !== question) return
      if (data) setDays(known => withDays(known, data.days))
      setAnswer(before => ({
        answered: question,
        period: data ?? (before.answered === question ? before.period : null),
        failed: Boolean(error),
      }))
    },
    [company, question, from, to, dates],
  )
  useFresh(renew)

  /** Shows what stands on the server by now. */
  const take = useCallback((answers: readonly DayAnswer[]) => {
    setDays(known => {
      const people = new Map(known)
      const changed = new Map<string, Map<string, ShownDay>>()
      for (const { employee_id, date, day } of answers) {
        const own = changed.get(employee_id) ?? new Map(known.get(employee_id))
        changed.set(employee_id, own)
        if (day) own.set(date, day)
        else own.delete(date)
      }
      for (const [id, own] of changed) people.set(id, own)
      return people
    })
  }, [])

  useEffect(() => {
    listeners.add(take)
    return () => {
      listeners.delete(take)
    }
  }, [take])
  const save = useCallback(
    (sent: (SentDay | EmptiedDay)[], options?: SaveOptions) => storeDays(sent, actorName, options),
    [actorName],
  )

  const ready = answered === question
  return useMemo(
    () => ({
      loading: !ready,
      /** Reads the days again; given where they couldn't be read. */
      onRetry: ready && failed && !period ? () => renew(0) : undefined,
      /** All of them. */
      days: ready ? days : NOBODY,
      /** The days of an employee by date. */
      daysOf: (id: string): DaysOfOne => (ready && days.get(id)) || NO_DAYS,
      leaves: period?.leaves ?? NO_LEAVES,
      remote: period?.remote ?? NO_REMOTE,
      paid: period?.paid ?? NO_RUNS,
      save,
      renew,
    }),
    [ready, failed, period, days, save, renew],
  )
}

const NO_LEAVES: PeriodOfDays['leaves'] = []
const NO_REMOTE: PeriodOfDays['remote'] = []
const NO_RUNS: PeriodOfDays['paid'] = []

export type Days = ReturnType<typeof useDays>
