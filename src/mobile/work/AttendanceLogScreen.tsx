/*
 * Shows an employee his attendance month by month: three totals, then a card for each day. The
 * outer screen holds just the chosen month; `Month` asks the backend for it, and `Loaded` passes
 * the reply on once it is there. The totals come from the reply's summary and are not added up
 * from the rows. `Day` turns one row into times, figures and a single badge.
 */
import { History } from 'lucide-react'
import { useState } from 'react'
import { isLeftOpen } from '../../attendance/storedDays'
import { formatTimeOfDay } from '../../attendance/zoneMath'
import { Badge } from '../../foundation/kit/Badge'
import { monthLabel, shiftMonth, todayISO } from '../../foundation/text/dates'
import { minutesText } from '../checkIn/shiftPhase'
import { Loaded } from '../Loaded'
import { NothingHere } from '../listPieces'
import { CARD, SECONDARY, ServiceHeader } from '../pieces'
import type { ServiceProps } from '../serviceProps'
import { useMobileData } from '../useMobileData'

interface AttendanceMonth {
  rows: {
    date: string
    /** Times on the clock on the wall. Nobody came on a day of absence. */
    check_in: string | null
    /**
     * Null also on a day when he came but no leaving is recorded, so `check_in` alone decides
     * about absence.
     */
    check_out: string | null
    worked: number | null
    /**
     * Null and 0 are treated alike: neither puts a figure on the card.
     */
    late: number | null
    early: number | null
  }[]
  summary: { days: number; late_days: number; late_minutes: number }
}

export function AttendanceLogScreen({ onBack, onAuthFail }: Pick<ServiceProps, 'onBack' | 'onAuthFail'>) {
  // Year and month, such as '2026-12' from '2026-12-20'. In this form the order of the texts is
  // the order of time, so `month >= current` is enough to keep the forward button from reaching a
  // month to come.
  const current = todayISO().slice(0, 7)
  const [month, setMonth] = useState(current)
  return (
    <div className="space-y-4">
      <ServiceHeader title="سجل حضوري" onBack={onBack} />
      <nav className="flex items-center gap-2">
        <button type="button" onClick={() => setMonth(shiftMonth(month, -1))} className={SECONDARY}>
          السابق
        </button>
        <strong data-testid="log-month" className="grow text-center">
          {monthLabel(month, 'ar')}
        </strong>
        <button
          type="button"
          disabled={month >= current}
          onClick={() => setMonth(shiftMonth(month, 1))}
          className={SECONDARY}
        >
          التالي
        </button>
      </nav>
      <Month key={month} month={month} onAuthFail={onAuthFail} />
    </div>
  )
}

/**
 * Mounted anew for each month through its `key`. `useMobileData` keeps its last answer while the
 * next is on its way, so without the key the old month's days would stand under the new month's
 * name.
 */
function Month({ month, onAuthFail }: { month: string; onAuthFail: () => void }) {
  const log = useMobileData<AttendanceMonth>('att_month', onAuthFail, { ym: month })
  return (
    <Loaded from={log} rows={4}>
      {({ rows, summary }) => (
        <>
          <dl className={`${CARD} grid grid-cols-3 text-center`}>
            {[
              ['أيام الحضور', summary.days],
              ['أيام التأخر', summary.late_days],
              ['دقائق التأخر', summary.late_minutes],
            ].map(([label, count]) => (
              <div key={label}>
                <dt className="text-xs text-slate-600">{label}</dt>
                <dd className="text-lg font-semibold">{count}</dd>
              </div>
            ))}
          </dl>
          {rows.length === 0 && <NothingHere Icon={History}>لا توجد سجلات في هذا الشهر.</NothingHere>}
          <ul className="space-y-2">
            {rows.map(row => (
              <Day key={row.date} {...row} />
            ))}
          </ul>
        </>
      )}
    </Loaded>
  )
}

/** A figure stays on the line of its name. */
const unbroken = (part: string): string => part.replaceAll(' ', '\u00a0')

/**
 * The badge takes the first case that fits: absent, left without checking out, late, regular.
 * Somebody who was late and also didn't check out gets the second, while his lateness still stands
 * among the figures. Leaving early changes no badge: with `late` 0 and `early` 20 on a closed day
 * it is the regular one.
 */
function Day({ date, check_in, check_out, worked, late, early }: AttendanceMonth['rows'][number]) {
  // False on a day of absence, which leaves out times and figures together. Otherwise the empty
  // texts are filtered out before joining, so no separator stands alone: with `late` 5 and `early`
  // null, two parts and one dot remain.
  const parts = check_in !== null && [
    `عمل ${minutesText(worked)}`,
    late ? `تأخر ${minutesText(late)}` : '',
    early ? `خروج مبكر ${minutesText(early)}` : '',
  ]
  // The date is cut by position: '2026-12-20' gives the day '20' in large type and the month '12'
  // below it.
  return (
    <li className={`${CARD} flex items-center gap-4`}>
      <span className="text-center">
        <strong className="block text-xl">{date.slice(8)}</strong>
        <span className="text-xs text-slate-600">{date.slice(5, 7)}</span>
      </span>
      <span className="min-w-0 grow">
        {parts && (
          <>
            {formatTimeOfDay(check_in)} ← {formatTimeOfDay(check_out)}
            <span className="block text-sm text-slate-600">{parts.filter(Boolean).map(unbroken).join(' · ')}</span>
          </>
        )}
      </span>
      {check_in === null ? (
        <Badge tone="risk" text="غائب" />
      ) : isLeftOpen({ date, check_in, check_out }, todayISO()) ? (
        <Badge tone="warn" text="بلا انصراف" />
      ) : late ? (
        <Badge tone="warn" text="متأخر" />
      ) : (
        <Badge tone="good" text="منتظم" />
      )}
    </li>
  )
}
