import { useMemo, useState } from 'react'
import { pagesOf, useServerPage, useTypedText } from '../../foundation/backend/serverPages'
import { usePeriodFilter } from '../../foundation/lists/filters/usePeriodFilter'
import { useLanguage } from '../../foundation/text/language'
import { plain } from '../../foundation/text/textSearch'
import { sourcesNamed } from './texts'

/** Entries that are shown at first, and added by each press of the button below them. */
export const STEP = 50
const NO_ROWS: object[] = []

const journalPages = pagesOf('journal_page')

interface Chart {
  codes: string[]
  nameOf: (code: string) => string
}

/** The account whose whole code or name was typed. */
export function accountTyped(typed: string, { codes, nameOf }: Chart): string | undefined {
  const sought = plain(typed.trim())
  return codes.find(code => code === sought) ?? codes.find(code => plain(nameOf(code)) === sought)
}

/** The journal as its user sees it: the newest entries of a period, or of what a search finds. It can open at an account. */
export function useJournal(enabled: boolean, chart: Chart, focus = '') {
  const { lang } = useLanguage()
  const { range, bar } = usePeriodFilter(NO_ROWS, {
    id: 'je',
    initialPeriod: 'all',
    initialQ: /^\d+$/.test(focus) ? focus : '',
  })
  const q = useTypedText(bar.q)
  const account = accountTyped(q ?? '', chart)
  const question = useMemo(
    () => ({
      p_from: range.from || null,
      p_to: range.to || null,
      ...(account ? { p_account: account } : { p_q: q || null, p_sources: sourcesNamed(lang, q ?? '') }),
    }),
    [range, q, account, lang],
  )
  const [wanted, setWanted] = useState({ question, size: STEP })
  const size = wanted.question === question ? wanted.size : STEP
  const page = useServerPage(journalPages, question, { size, enabled })
  return { ...page, account, bar, showMore: () => setWanted({ question, size: size + STEP }) }
}
