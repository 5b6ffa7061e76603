/*
 * Shows the outcome of a planned import as a table, one row for each item, before anything is
 * saved. It takes a plan like the one planDirectoryImport gives and only displays it: the kind of
 * an item picks the badge, its text and what the details cell holds. GrowingRows gets the whole
 * plan with a step of 100 and draws each item through the function given as its child. A row that
 * has a registered name is tinted, so that a mismatch between the file and the register stands
 * out.
 */
import type { ReactNode } from 'react'
import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import { stackedTableCls, tableCls } from '../../foundation/kit/theme'
import { GrowingRows } from '../../foundation/lists/table/GrowingRows'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import type { ColumnChange, ImportItem } from './directoryImport'
import { directoryText } from './texts'

/**
 * Typed over the kinds of ImportItem, so a kind added there doesn't compile until it has a tone
 * here.
 */
const TONES: Record<ImportItem['kind'], BadgeTone> = {
  new: 'good',
  updated: 'info',
  unchanged: 'none',
  duplicate: 'warn',
  error: 'risk',
}

interface PlannedRowsProps {
  /**
   * Items are keyed by rowNo, so no two of them may share one.
   */
  plan: ImportItem[]
  /** Whether people are added who aren't in the register. */
  creates: boolean
}

/** What becomes of each row of a file. */
export function PlannedRows({ plan, creates }: PlannedRowsProps) {
  const { t, lang } = useLanguage()

  // Booleans are tested before emptiness: a visibility of false has to read as "no", and would
  // otherwise end as the dash that stands for an empty text.
  const shown = (value: ColumnChange['from']): string => {
    if (typeof value === 'boolean') return directoryText(lang, value ? 'yes' : 'no')
    return value ? apart(value) : '—'
  }
  const details = (item: ImportItem): ReactNode => {
    switch (item.kind) {
      case 'unchanged':
        return null
      case 'new':
        // The kind stays 'new' either way. Without creates the row says that it is skipped, though
        // its badge is the same.
        return t(creates ? 'ss_imp_will_create' : 'ss_imp_skipped_new')
      case 'updated':
        // A phone that was empty and becomes 0551234567 reads as a dash, an arrow and the number.
        // The arrow is turned for Arabic, where the line runs from right to left.
        return item.changes.map(({ field, from, to }) => (
          <span key={field} className="block">
            {t(`ss_chg_${field}`)}: {shown(from)} {lang === 'ar' ? '←' : '→'} {shown(to)}
          </span>
        ))
      // What is left are 'duplicate' and 'error', the two kinds that carry faults. A new kind
      // without faults would fail to compile here.
      default:
        return item.faults.map(code => t(`ss_err_${code}`)).join(' · ')
    }
  }

  return (
    <table className={`${stackedTableCls.table} mt-3`}>
      <thead className={stackedTableCls.head}>
        <tr>
          {['#', t('ss_f_name'), t('ss_imp_result'), t('ss_imp_details')].map(heading => (
            <th key={heading} className={`${tableCls.heading} text-start`}>
              {heading}
            </th>
          ))}
        </tr>
      </thead>
      <tbody className={stackedTableCls.body}>
        <GrowingRows rows={plan} width={4} atOnce={100}>
          {item => (
            <tr
              key={item.rowNo}
              data-testid={`dir-imp-row-${item.rowNo}`}
              className={item.registered ? 'bg-amber-50' : stackedTableCls.row}
            >
              <td data-label="#" className={`${tableCls.cell} text-slate-600`}>
                {item.rowNo}
              </td>
              <th scope="row" data-part="name" className={tableCls.cell}>
                <bdi>{item.name || '—'}</bdi>
                {item.registered && (
                  <span className="block text-amber-800 text-sm">
                    {fillTemplate(directoryText(lang, 'registered'), { name: apart(item.registered) })}
                  </span>
                )}
              </th>
              <td data-label={t('ss_imp_result')} className={tableCls.cell}>
                <Badge tone={TONES[item.kind]} text={t(`ss_imp_k_${item.kind}`)} />
              </td>
              <td data-label={t('ss_imp_details')} className={`${tableCls.cell} [overflow-wrap:anywhere]`}>
                {details(item)}
              </td>
            </tr>
          )}
        </GrowingRows>
      </tbody>
    </table>
  )
}
