/*
 * Holds the vocabulary and the calculations for property that employees hold, apart from any
 * screen. The category and status tables supply the labels, and the status table also says which
 * moves are allowed. The functions work on rows passed to them and change nothing: one picks a
 * person's open items, one counts, and one turns a single row into a printable receipt. An item
 * counts as held exactly while its status is issued.
 */
import type { CustodyItem } from '../../foundation/backend/schema'
import type { ReportSpec } from '../../foundation/paper/reportSpec'
import type { StatusTable } from '../../foundation/records/statuses'
import { escapeHtmlText } from '../../foundation/text/html'
import type { Lang } from '../../foundation/text/language'
import { custodyText } from './texts'

/**
 * The keys are the values stored in a row's category, so renaming one leaves existing rows without
 * a label. The same table feeds the form's options, the list column and the receipt.
 */
export const CUSTODY_CATEGORIES = {
  laptop: { ar: 'حاسب محمول', en: 'Laptop' },
  phone: { ar: 'جوال', en: 'Phone' },
  vehicle: { ar: 'مركبة', en: 'Vehicle' },
  card_keys: { ar: 'بطاقات/مفاتيح', en: 'Cards / keys' },
  tools: { ar: 'أدوات ومعدات', en: 'Tools' },
  uniform: { ar: 'زي موحد', en: 'Uniform' },
  other: { ar: 'أخرى', en: 'Other' },
}

/**
 * The next lists define the life of an item: from issued it can go to returned or lost, and both
 * of those are final because their lists are empty.
 */
export const CUSTODY_STATUSES: StatusTable<CustodyItem['status']> = {
  issued: { ar: 'مسلّمة', en: 'Issued', tone: 'info', next: ['returned', 'lost'] },
  returned: { ar: 'مستردة', en: 'Returned', tone: 'good', next: [] },
  lost: { ar: 'مفقودة', en: 'Lost', tone: 'risk', next: [] },
}

/** What somebody still holds. */
export const openCustodyOf = (custody: readonly CustodyItem[], employeeId: string): CustodyItem[] =>
  custody.filter(({ employee_id, status }) => employee_id === employeeId && status === 'issued')

/** What is handed out, to how many people, and what became of the rest. */
export function custodySummary(custody: readonly Pick<CustodyItem, 'employee_id' | 'status'>[]) {
  // Compares one status per pass over the list; an empty list gives 0.
  const countOf = (status: CustodyItem['status']) => custody.filter(item => item.status === status).length
  // One entry per issued item, so somebody with two items is in here twice. The length therefore
  // counts items and the Set counts people: a laptop and a phone with A and a vehicle with B give
  // open 3 and employees 2.
  const holders = custody.filter(({ status }) => status === 'issued').map(({ employee_id }) => employee_id)
  return {
    open: holders.length,
    employees: new Set(holders).size,
    returned: countOf('returned'),
    lost: countOf('lost'),
  }
}

/** The receipt that the employee signs. */
export function custodyReceiptSpec(item: CustodyItem, settings: ReportSpec['settings'], lang: Lang): ReportSpec {
  const text = (key: Parameters<typeof custodyText>[1]) => custodyText(lang, key)
  // bodyHtml is markup, so the undertaking is escaped before it is wrapped in its paragraph. The
  // extra style reaches that paragraph as a direct child of .rp, so wrapping it in another element
  // would lose the room for signatures.
  return {
    lang,
    settings,
    orientation: 'portrait',
    title: text('receipt'),
    subtitle: item.asset_name,
    docNo: item.serial_no ?? undefined,
    parties: [
      {
        title: text('holder_and_asset'),
        rows: [
          [text('employee'), item.employee_name],
          [text('asset'), item.asset_name],
          [text('category'), CUSTODY_CATEGORIES[item.category][lang]],
          [text('serial'), item.serial_no],
        ],
      },
      {
        title: text('handover'),
        rows: [
          [text('issued_on'), item.issued_date],
          [text('condition_out'), item.condition_out],
          [text('returned_on'), item.returned_date],
          [text('condition_in'), item.condition_in],
        ],
      },
    ],
    bodyHtml: `<p>${escapeHtmlText(text('undertaking'))}</p>`,
    // The words that are signed, with room to sign.
    extraCss: '.rp > p { margin: 24px 6px 80px; font-size: 14px; line-height: 2; }',
    signatures: [text('employee'), text('hr'), text('manager')],
  }
}
