import { Moon } from 'lucide-react'
import type { ReactNode } from 'react'
import type { phoneWeek } from '../../attendance/phone/phoneWeek'
import { shiftWindow } from '../../attendance/workShift'
import { formatClock12h } from '../../attendance/zoneMath'
import { Badge } from '../../foundation/kit/Badge'
import { minutesText } from '../checkIn/shiftPhase'
import { freeDayText } from '../freeDayText'
import { Loaded } from '../Loaded'
import { CARD, ServiceHeader } from '../pieces'
import type { ServiceProps } from '../serviceProps'
import { useMobileData } from '../useMobileData'
import { dayMonthText } from './formats'

type Week = ReturnType<typeof phoneWeek>
type Day = Week['days'][number]

const ARABIC_DAY_NAMES = ['الأحد', 'الاثنين', 'الثلاثاء', 'الأربعاء', 'الخميس', 'الجمعة', 'السبت']

export function MyWeekScreen({ onBack, onAuthFail }: Pick<ServiceProps, 'onBack' | 'onAuthFail'>) {
  const week = useMobileData<Week>('my_week', onAuthFail)
  return (
    <div data-testid="myday" className="space-y-4">
      <ServiceHeader title="دوامي" onBack={onBack} />
      <Loaded from={week}>
        {({ days, sites, ramadan_next }) => (
          <>
            <Card title="اليوم" testId="myday-today">
              <Today {...days[0]} />
            </Card>
            {ramadan_next && !days[0].ramadan && (
              <Card title={`قادم: ${ramadan_next.name}`} testId="myday-ramadan-next">
                <p>
                  من {dayMonthText(ramadan_next.from)} إلى {dayMonthText(ramadan_next.to)} — {ramadan_next.hours} ساعات
                  يوميًا
                </p>
              </Card>
            )}
            <Card title="الأيام السبعة القادمة">
              <ul className="divide-y divide-slate-100">
                {days.map(day => (
                  <ComingDay key={day.date} {...day} />
                ))}
              </ul>
            </Card>
            <Card title="نطاق عملي" testId="myday-sites">
              {sites.length === 0 && <p>لم يُخصَّص لك نطاق عمل بعد.</p>}
              {sites.map(({ name, radius_m }) => (
                <p key={name}>
                  {name}
                  {radius_m ? ` · ${radius_m} م` : ''}
                </p>
              ))}
            </Card>
          </>
        )}
      </Loaded>
    </div>
  )
}

const Card = ({ title, testId, children }: { title: string; testId?: string; children: ReactNode }) => (
  <section data-testid={testId} className={`${CARD} space-y-2`}>
    <h3 className="font-semibold">{title}</h3>
    {children}
  </section>
)

const hoursText = ({ start, end }: Day): string => `${formatClock12h(start)} ← ${formatClock12h(end)}`

function Today(day: Day) {
  const { start, end, holiday, work, ot_minutes } = day
  const net = start && end ? shiftWindow({ start_time: start, end_time: end, break_minutes: day.break }) : null
  return (
    <>
      {holiday ? (
        <p>{freeDayText({ kind: 'holiday', name: holiday })}</p>
      ) : day.leave ? (
        <p>{freeDayText({ kind: 'leave' })}</p>
      ) : !start ? (
        <p>لم يُحدَّد لك دوام. تواصل مع الموارد البشرية.</p>
      ) : !work ? (
        <p>{freeDayText({ kind: 'rest' })}</p>
      ) : (
        <p>
          <strong className="block text-xl">{hoursText(day)}</strong>
          صافي {minutesText(net?.scheduled)}
        </p>
      )}
      {day.ramadan && <p data-testid="myday-ramadan">دوام شهر رمضان — ساعات مخفّضة</p>}
      {day.remote && <p data-testid="myday-remote">اليوم عمل عن بُعد — لا يلزم التواجد في الموقع</p>}
      {ot_minutes > 0 && (
        <p data-testid="myday-ot">
          {day.ot_source === 'supervisor' ? 'كلّفك مشرفك' : 'معتمد لك'} بعمل إضافي {minutesText(ot_minutes)} بعد الانصراف
        </p>
      )}
    </>
  )
}

function ComingDay(day: Day) {
  return (
    <li data-testid="myday-row" className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2">
      <span className="grow">
        {ARABIC_DAY_NAMES[day.dow ?? 0]} <span className="text-sm text-slate-600">{dayMonthText(day.date)}</span>
      </span>
      {day.holiday ? (
        <Badge tone="none" text={day.holiday} />
      ) : day.leave ? (
        <Badge tone="none" text="إجازة" />
      ) : !day.work || !day.start ? (
        <Badge tone="none" text="عطلة" />
      ) : (
        <span className="flex items-center gap-1">
          {hoursText(day)}
          {day.ramadan && <Moon role="img" aria-label="رمضان" className="size-4" />}
        </span>
      )}
      {day.remote && <Badge tone="good" text="عن بُعد" />}
      {day.ot_minutes > 0 && <Badge tone="warn" text={`+${minutesText(day.ot_minutes)}`} />}
    </li>
  )
}
