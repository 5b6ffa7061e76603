import { useState } from 'react'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import { failureReason } from '../../foundation/forms/saveMessages'
import { useLanguage } from '../../foundation/text/language'
import { ledgerToolText } from './texts'

/** How the last step of a card ended. */
export interface Outcome {
  tone: 'good' | 'warn'
  text: string
}

/** A question to the database, as its client asks it. */
export type Request<Answer> = PromiseLike<
  { data: Answer; error: null } | { data: null; error: { code: string; message: string } }
>

type NotEnabled = 'recon_not_enabled' | 'cf_not_enabled' | 'jt_not_enabled' | 'yc_not_enabled'

/** Asks the database for one thing at a time, and keeps what there is to tell of it. */
export function useLedgerCall(notEnabled: NotEnabled) {
  const { lang } = useLanguage()
  const [busy, setBusy] = useState(false)
  const [outcome, setOutcome] = useState<Outcome | null>(null)

  /** Null when it failed, which is told by then. */
  async function call<Answer>(request: Request<Answer>): Promise<{ data: Answer } | null> {
    setBusy(true)
    setOutcome(null)
    const answer = await request
    setBusy(false)
    if (!answer.error) return answer
    const text = isNotEnabled(answer.error) ? ledgerToolText(lang, notEnabled) : failureReason(answer.error, lang)
    setOutcome({ tone: 'warn', text })
    return null
  }

  return { busy, outcome, call, tell: (text: string) => setOutcome({ tone: 'good', text }) }
}
