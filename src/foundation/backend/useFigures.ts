import { useCallback, useMemo } from 'react'
import { recall } from '../remember'
import { createStore, useStore } from '../store'
import { supabase } from './client'
import type { Procedures } from './schema'
import { ACTIVE_STAFF_KEY, readyTenant, tenantContext } from './tenantContext'
import { useFresh } from './useFresh'

interface Answer {
  figures: unknown
  error: { code?: string; message: string } | null
  askedAt: number
}

/** The latest answers, by the company and the question, so that a screen has its figures as soon as it opens again. */
const answers = createStore<Record<string, Answer>>({})

/**
 * What a procedure works out from the company's documents, which no page has to hold for it. Null until the first
 * answer. It is worked out again whenever a screen that shows it opens. Without arguments nothing is asked.
 */
export function useFigures<Name extends keyof Procedures>(procedure: Name, args: Procedures[Name]['Args'] | null) {
  type Figures = Procedures[Name]['Returns']
  const company = useStore(tenantContext, () => args && readyTenant())
  // The same question, whichever object holds it.
  const sent = useMemo(() => JSON.stringify(args), [args])
  // At a screen that several people share, each gets answers of their own.
  const staff = recall(ACTIVE_STAFF_KEY, 'tab')
  const question = useMemo(() => `${company} ${staff} ${procedure} ${sent}`, [company, staff, procedure, sent])
  const answer = useStore(answers, known => known[question])

  const renew = useCallback(
    async (olderThanMs: number) => {
      const before = answers.get()[question] ?? { figures: null, error: null, askedAt: Number.NEGATIVE_INFINITY }
      if (!company || performance.now() - before.askedAt < olderThanMs) return
      const asked = { ...before, error: olderThanMs > 0 ? before.error : null, askedAt: performance.now() }
      answers.set({ [question]: asked })
      const { data, error } = await supabase.rpc(procedure, JSON.parse(sent))
      if (answers.get()[question] !== asked) return
      if (error) console.warn(`${procedure}:`, error.message)
      answers.set({ [question]: { ...asked, figures: data ?? before.figures, error } })
    },
    [company, procedure, sent, question],
  )
  useFresh(renew)
  return {
    figures: (answer?.figures ?? null) as Figures | null,
    failed: Boolean(answer?.error),
    /** Why, for a screen that tells more than that. */
    error: answer?.error ?? null,
    retry: useCallback(() => renew(0), [renew]),
  }
}
