import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import { monthKey } from '../../foundation/charts/series'
import { failureReason } from '../../foundation/forms/saveMessages'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, roundMoney } from '../../foundation/text/numbers'
import { sourceName } from '../journal/texts'
import { checksOf, type ReconciliationCheck } from './reconciliation'
import { ledgerToolText } from './texts'
import type { Outcome } from './useLedgerCall'

const BACKFILLS = [
  'backfill_auto_journal',
  'backfill_auto_journal_extra',
  'backfill_auto_journal_assets',
  'backfill_auto_journal_sectors',
] as const

/** So few documents at a time that no call runs into the service's time limit. */
const STEP = 2000

interface Checks {
  main: ReconciliationCheck[]
  /** Cash and bank, which also move without a document. */
  cash: ReconciliationCheck[]
  /** Depreciation in closed periods that isn't posted. */
  closed: number
  /** Nothing that should have been compared is missing. */
  complete: boolean
}

const sum = (counts: Record<string, number>) => Object.values(counts).reduce((all, count) => all + count, 0)

/** Compares the ledger with the documents, and posts those that it lacks. */
export function useReconciliation(onDone?: () => void) {
  const { lang } = useLanguage()
  const [checks, setChecks] = useState<Checks | null>(null)
  const [busy, setBusy] = useState(false)
  const [posted, setPosted] = useState<{ done: number; total: number } | null>(null)
  const [outcome, setOutcome] = useState<Outcome | null>(null)

  const failure = (text: 'recon_failed' | 'backfill_failed', error: { code: string }): Outcome => ({
    tone: 'warn',
    text: isNotEnabled(error)
      ? ledgerToolText(lang, 'recon_not_enabled')
      : `${ledgerToolText(lang, text)} ${failureReason(error, lang)}`,
  })

  async function check(): Promise<Outcome | null> {
    const main = await supabase.rpc('ledger_reconciliation', {})
    if (main.error) return failure('recon_failed', main.error)
    const others = await Promise.all([
      supabase.rpc('ledger_assets_reconciliation', {}),
      supabase.rpc('ledger_sectors_reconciliation', {}),
      supabase.rpc('ledger_cash_reconciliation', {}),
      supabase.rpc('open_depreciation', { p_before: monthKey(todayISO()) }),
    ])
    const [assets, sectors, cash, depreciation] = others
    // What an installation doesn't have can't differ.
    const failed = others.find(({ error }) => error && !isNotEnabled(error))
    setChecks({
      main: [main, assets, sectors].flatMap(({ data }) => checksOf(data)),
      cash: checksOf(cash.data),
      closed: roundMoney((depreciation.data ?? []).reduce((all, asset) => all + asset.closed, 0)),
      complete: !failed,
    })
    return failed?.error ? failure('recon_failed', failed.error) : null
  }

  async function backfill(): Promise<Outcome | null> {
    const waiting = await supabase.rpc('unposted_documents', {})
    if (waiting.error) return failure('backfill_failed', waiting.error)
    const total = waiting.data
    const question = fillTemplate(ledgerToolText(lang, 'backfill_confirm'), { count: formatInt(total) })
    if (total > 0 && !window.confirm(question)) return null

    const counts: Record<string, number> = {}
    const told = () => {
      const list = Object.entries(counts).map(([source, count]) => `${sourceName(lang, source)} ${formatInt(count)}`)
      return ledgerToolText(lang, 'backfill_posted') + (list.join(' · ') || '0')
    }
    for (const name of BACKFILLS) {
      for (let step = STEP; step >= STEP; ) {
        setPosted({ done: sum(counts), total })
        const { data, error } = await supabase.rpc(name, { p_limit: STEP })
        if (error && name !== BACKFILLS[0] && isNotEnabled(error)) break
        if (error) {
          onDone?.()
          const { text } = failure('backfill_failed', error)
          return { tone: 'warn', text: sum(counts) ? `${text} · ${told()}` : text }
        }
        for (const [source, count] of Object.entries(data)) counts[source] = (counts[source] ?? 0) + count
        step = sum(data)
      }
    }
    onDone?.()
    await check()
    return { tone: 'good', text: told() }
  }

  /** One thing at a time, from its first question to its last answer. */
  const run = (work: () => Promise<Outcome | null>) => async () => {
    setBusy(true)
    setOutcome(null)
    setOutcome(await work())
    setPosted(null)
    setBusy(false)
  }

  return { checks, busy, posted, outcome, check: run(check), backfill: run(backfill) }
}
