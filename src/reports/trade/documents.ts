import { monthKey, OTHER } from '../../foundation/charts/series'
import type { ListSummary } from '../../foundation/lists/listSummary'
import { fillCounts } from '../../foundation/text/fillCounts'
import type { Lang } from '../../foundation/text/language'
import { formatInt, roundCents } from '../../foundation/text/numbers'
import { oldestFirst } from '../../foundation/text/order'
import type { DocumentSum, DocumentsFigures } from '../jsonColumns'
import { tradeReportText } from './texts'

/** How documents were paid. A method that isn't among these is shown as it is stored. */
export const REPORT_PAYMENT_LABELS: Record<string, Record<Lang, string>> = {
  cash: { ar: 'نقدي', en: 'Cash' },
  credit: { ar: 'آجل', en: 'Credit' },
  card: { ar: 'شبكة', en: 'Card' },
  transfer: { ar: 'تحويل', en: 'Transfer' },
  bank: { ar: 'تحويل', en: 'Transfer' },
  online: { ar: 'متجر إلكتروني', en: 'Online store' },
}

/** What the documents of a kind come to, over all months. */
export function sumOfKind(sums: readonly DocumentSum[], kind: DocumentSum['kind']) {
  const ofKind = sums.filter(month => month.kind === kind)
  const sumOf = (field: 'documents' | 'total' | 'vat' | 'on_credit') =>
    roundCents(ofKind.reduce((sum, month) => sum + month[field], 0))
  return { documents: sumOf('documents'), total: sumOf('total'), vat: sumOf('vat'), onCredit: sumOf('on_credit') }
}

/** What the cards above a list show: of all documents of the period, also where the page lists only a part. */
export function documentsSummary(
  { sums, count, parties, methods }: Omit<DocumentsFigures, 'rows' | 'notes'>,
  kind: 'sales' | 'purchases',
): Omit<ListSummary, 'net' | 'avg'> {
  const { documents, total, vat } = sumOfKind(sums, kind)
  const others = roundCents(parties.reduce((rest, { value }) => rest - value, total))
  return {
    count: documents,
    cancelled: count - documents,
    total,
    vat,
    creditCount: methods.find(({ name }) => name === 'credit')?.value ?? 0,
    series: sums
      .filter(month => month.kind === kind)
      .map(month => ({ key: monthKey(month.month), value: month.total }))
      .sort((a, b) => oldestFirst(a.key, b.key)),
    top: others > 0 ? [...parties, { name: OTHER, value: others }] : parties,
    pay: methods,
  }
}

/** Says that the list holds only the newest documents; nothing where it holds all. */
export const partlyListed = (lang: Lang, listed: number, count: number): string[] =>
  listed < count
    ? [fillCounts(tradeReportText(lang, 'partly_listed'), { listed: formatInt(listed), count: formatInt(count) })]
    : []
