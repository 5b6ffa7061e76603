import { useCallback } from 'react'
import { createStore, useStore } from '../store'
import { supabase } from './client'
import type { Procedures } from './schema'
import { readyTenant, tenantContext } from './tenantContext'
import { useFresh } from './useFresh'

interface Answer {
  figures: unknown
  failed: boolean
  askedAt: number
}

/** The latest answers, by the company and the question, so that a screen has its figures as soon as it opens again. */
const answers = createStore<Record<string, Answer>>({})

/**
 * What a procedure works out from the company's documents, which no page has to hold for it. Null until the first
 * answer. It is worked out again whenever a screen that shows it opens.
 */
export function useFigures<Name extends keyof Procedures>(procedure: Name, args: Procedures[Name]['Args']) {
  type Figures = Procedures[Name]['Returns']
  const company = useStore(tenantContext, () => readyTenant())
  const question = JSON.stringify([company, procedure, args])
  const answer = useStore(answers, known => known[question])

  const renew = useCallback(
    async (olderThanMs: number) => {
      const [asker, name, sent] = JSON.parse(question)
      const before = answers.get()[question] ?? { figures: null, failed: false, askedAt: Number.NEGATIVE_INFINITY }
      if (!asker || performance.now() - before.askedAt < olderThanMs) return
      answers.set({ [question]: { ...before, failed: before.failed && olderThanMs > 0, askedAt: performance.now() } })
      const { data, error } = await supabase.rpc(name, sent)
      if (error) console.warn(`${name}:`, error.message)
      const { figures, askedAt } = answers.get()[question]
      answers.set({ [question]: { figures: data ?? figures, failed: error !== null, askedAt } })
    },
    [question],
  )
  useFresh(renew)
  return {
    figures: (answer?.figures ?? null) as Figures | null,
    failed: answer?.failed ?? false,
    retry: useCallback(() => renew(0), [renew]),
  }
}
