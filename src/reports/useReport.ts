import { useMemo } from 'react'
import { supabase } from '../foundation/backend/client'
import type { Procedures } from '../foundation/backend/schema'
import { type ServerPage, useServerPage } from '../foundation/backend/serverPages'
import type { DateRange } from '../foundation/lists/filters/periods'

type ReportProcedure = {
  [Name in keyof Procedures]: 'p_from' extends keyof Procedures[Name]['Args'] ? Name : never
}[keyof Procedures]

/** Figures with the period that they belong to. */
export interface ReportAnswer<Figures> {
  figures: Figures
  period: DateRange
}

export interface Report<Figures> {
  answer: ReportAnswer<Figures> | null
  /** It is still that of another period. */
  stale: boolean
  /** Given when there was no answer. */
  onRetry?: () => void
}

/** What else a procedure is asked for. */
interface Wishes {
  kind?: 'sales' | 'purchases'
  /** Of a long list only so many, the newest. */
  limit?: number
}

interface Question extends DateRange, Wishes {
  procedure: ReportProcedure
}

async function ask<Figures>(question: Question): Promise<ServerPage<never, ReportAnswer<Figures>>> {
  const { procedure, from, to, kind, limit } = question
  const { data, error } = await supabase.rpc(procedure, {
    ...{ p_from: from || null, p_to: to || null },
    ...(kind && { p_kind: kind }),
    ...(limit && { p_limit: limit }),
  })
  if (error) throw error
  return { rows: [], count: 1, summary: { figures: data as Figures, period: { from, to } } }
}

/** An answer is one page, with everything on it. */
const ONE_PAGE = { size: 1 }

/**
 * What a procedure tells of a period. Until that is there, the answer for the period before stays. Only the latest is
 * kept: a year of documents takes much memory.
 */
export function useReport<Name extends ReportProcedure>(
  procedure: Name,
  { from, to }: DateRange,
  { kind, limit, enabled }: Wishes & { enabled?: boolean } = {},
): Report<Procedures[Name]['Returns']> {
  const question = useMemo(() => ({ procedure, from, to, kind, limit }), [procedure, from, to, kind, limit])
  const options = { ...ONE_PAGE, enabled }
  const { summary: answer, error, retry } = useServerPage(ask<Procedures[Name]['Returns']>, question, options)
  return {
    answer,
    stale: answer !== null && (answer.period.from !== from || answer.period.to !== to),
    onRetry: error ? retry : undefined,
  }
}
