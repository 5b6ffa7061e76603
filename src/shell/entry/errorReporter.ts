import { supabase } from '../../foundation/backend/client'
import { textOf } from '../../foundation/text/numbers'

const WINDOW_MS = 60_000
const REPORTS_PER_WINDOW = 5

type ErrorContext = 'window' | 'promise'

declare global {
  interface Window {
    __navoErrorReporter?: boolean
  }
}

let sentAt: number[] = []
const reported = new Set<string>()

/** Few reports a minute, and each error once: a loop of errors must not become a flood. */
function mayReport(key: string, now: number): boolean {
  sentAt = sentAt.filter(time => now - time < WINDOW_MS)
  if (sentAt.length >= REPORTS_PER_WINDOW || reported.has(key)) return false
  sentAt.push(now)
  reported.add(key)
  return true
}

/** Tells the operator of an error on this page. True when a report left; it never fails itself. */
export async function reportClientError(
  message: unknown,
  stack: unknown,
  context: ErrorContext = 'window',
): Promise<boolean> {
  try {
    const text = textOf(message).slice(0, 500)
    if (!text || !mayReport(`${context}:${text}`, Date.now())) return false
    await supabase.rpc('log_client_error', {
      p_message: text,
      p_stack: textOf(stack).slice(0, 4000),
      // Queries and fragments can hold what only the user should know.
      p_url: window.location.pathname.slice(0, 200),
      p_context: context,
    })
    return true
  } catch {
    return false
  }
}

/** Reports what nobody caught, from now on. */
export function installErrorReporter(): void {
  if (typeof window === 'undefined' || window.__navoErrorReporter) return
  window.__navoErrorReporter = true
  window.addEventListener('error', ({ message, error }) => {
    reportClientError(message, error?.stack, 'window')
  })
  window.addEventListener('unhandledrejection', ({ reason }) => {
    reportClientError(reason?.message ?? reason, reason?.stack, 'promise')
  })
}
