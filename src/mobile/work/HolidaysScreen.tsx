import { Palmtree } from 'lucide-react'
import { Badge } from '../../foundation/kit/Badge'
import { diffDays } from '../../foundation/text/dates'
import { DAYS, fillCounts } from '../../foundation/text/fillCounts'
import { Loaded } from '../Loaded'
import { NothingHere } from '../listPieces'
import { CARD, ServiceHeader } from '../pieces'
import type { ServiceProps } from '../serviceProps'
import { useMobileData } from '../useMobileData'
import { daysText, fullDateText } from './formats'

interface Holiday {
  id: string
  name: string
  from: string
  to: string
  note: string | null
}

export function HolidaysScreen({ onBack, onAuthFail }: Pick<ServiceProps, 'onBack' | 'onAuthFail'>) {
  const holidays = useMobileData<{ items: Holiday[]; today: string }>('holidays', onAuthFail)
  return (
    <div className="space-y-4">
      <ServiceHeader title="الإجازات الرسمية" onBack={onBack} />
      <Loaded from={holidays}>
        {({ items, today }) =>
          items.length === 0 ? (
            <NothingHere Icon={Palmtree}>لم تُعلن إجازات رسمية بعد.</NothingHere>
          ) : (
            <ul className="space-y-3">
              {items.map(holiday => (
                <HolidayCard key={holiday.id} {...holiday} today={today} />
              ))}
            </ul>
          )
        }
      </Loaded>
    </div>
  )
}

function HolidayCard({ name, from, to, note, today }: Holiday & { today: string }) {
  const isOver = to < today
  const length = diffDays(from, to) + 1
  return (
    <li data-testid="holiday" className={`${CARD} space-y-1 ${isOver ? 'opacity-60' : ''}`}>
      <div className="flex items-center gap-3">
        <strong className="min-w-0 grow break-words">{name}</strong>
        {isOver ? <Badge tone="none" text="انتهت" /> : <HolidayStart days={diffDays(today, from)} />}
      </div>
      <p className="text-sm text-slate-700">
        {fullDateText(from)}
        {to !== from && ` ← ${fullDateText(to)}`} · {fillCounts(DAYS, { n: length })}
      </p>
      {note && <p className="text-sm">{note}</p>}
    </li>
  )
}

function HolidayStart({ days }: { days: number }) {
  if (days <= 0) return <Badge tone="good" text="جارية الآن" />
  return <Badge tone="info" text={days === 1 ? 'غدًا' : `بعد ${daysText(days)}`} />
}
