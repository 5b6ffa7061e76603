import { X } from 'lucide-react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { Notice } from '../../foundation/kit/notices/Notice'
import { iconBtnCls } from '../../foundation/kit/theme'
import { groupBy } from '../../foundation/perList'
import { calledAmong } from '../../foundation/records/namesakes'
import { useLanguage } from '../../foundation/text/language'
import { attendanceText } from '../texts'
import type { Sheet } from './useSheet'

/** Names the days of a stroke, a list or a file that weren't saved along with the others. */
export function DaysLeft({ sheet: { left, forgetLeft } }: { sheet: Sheet }) {
  const { t, lang } = useLanguage()
  const { rows: employees } = useSharedTable('employees')
  if (left.length === 0) return null
  return (
    <Notice
      tone="warn"
      role="alert"
      testId="att-left"
      title={attendanceText(lang, 'not_saved')}
      action={
        <button type="button" aria-label={t('close')} onClick={forgetLeft} className={iconBtnCls}>
          <X aria-hidden className="size-4" />
        </button>
      }
    >
      <ul className="max-h-32 columns-xs overflow-y-auto">
        {[...groupBy(left, ({ emp }) => emp.id)].map(([id, days]) => (
          <li key={id}>
            <bdi>{calledAmong(employees, days[0].emp)}</bdi>:{' '}
            <bdi dir="ltr">{days.map(({ date }) => date.slice(5)).join(', ')}</bdi>
          </li>
        ))}
      </ul>
    </Notice>
  )
}
