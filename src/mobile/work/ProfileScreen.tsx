import type { ReactNode } from 'react'
import { Badge } from '../../foundation/kit/Badge'
import { diffDays, todayISO } from '../../foundation/text/dates'
import { Loaded } from '../Loaded'
import { LockSettingsCard } from '../lock/LockSettingsCard'
import { CARD, InitialsAvatar, SECONDARY, ServiceHeader } from '../pieces'
import type { ServiceProps } from '../serviceProps'
import { useMobileData } from '../useMobileData'
import { daysText, fullDateText } from './formats'

interface Profile {
  name: string
  code: string | null
  job_title: string | null
  department: string | null
  manager: string | null
  hire_date: string | null
  phone: string | null
  email: string | null
  leave: Leave
  docs: { key: keyof typeof PAPERS; expiry: string }[]
  supervisors: string[]
}

interface Leave {
  balance: number
  accrued: number
  used: number
  pending: number
  has_hire_date: boolean
}

const PAPERS = { iqama: 'الإقامة', passport: 'جواز السفر', kafala: 'عقد الكفالة' }
const RENEWAL = 'طلب متابعة تجديد رخصة العمل'

export function ProfileScreen({
  onBack,
  onAuthFail,
  photo,
  go,
}: Pick<ServiceProps, 'onBack' | 'onAuthFail' | 'photo' | 'go'>) {
  const profile = useMobileData<Profile>('profile', onAuthFail)
  return (
    <div className="space-y-4">
      <ServiceHeader title="ملفي" onBack={onBack} />
      <Loaded from={profile}>
        {({ supervisors, ...known }) => (
          <>
            <Head {...known} photo={photo} />
            <Card title="رصيد الإجازة السنوية">
              <LeaveBalance {...known.leave} />
            </Card>
            <Card title="وثائقي">
              <Papers papers={known.docs} />
            </Card>
            <button
              type="button"
              onClick={() => go('req', { request: { type: 'inquiry', note: RENEWAL } })}
              className={`${SECONDARY} w-full`}
            >
              {RENEWAL}
            </button>
            {supervisors.length > 0 && (
              <Card title="مشرفوك">
                <ul>
                  {supervisors.map(name => (
                    <li key={name}>{name}</li>
                  ))}
                </ul>
              </Card>
            )}
          </>
        )}
      </Loaded>
      <LockSettingsCard />
    </div>
  )
}

const Card = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={`${CARD} space-y-3`}>
    <h3 className="font-semibold">{title}</h3>
    {children}
  </section>
)

function Head({ photo, ...known }: Omit<Profile, 'supervisors'> & { photo: string | null }) {
  const { name, code, job_title, department, manager, hire_date, phone, email } = known
  const facts: [label: string, value: string | null][] = [
    ['القسم', department],
    ['المدير', manager],
    ['تاريخ المباشرة', hire_date && fullDateText(hire_date)],
    ['الجوال', phone],
    ['البريد', email],
  ]
  return (
    <section className={`${CARD} space-y-3`}>
      <div className="flex items-center gap-3">
        <InitialsAvatar id={code ?? name} name={name} photo={photo} />
        <div className="min-w-0">
          <strong className="block break-words">{name}</strong>
          <span className="text-sm text-slate-600">{[job_title, code].filter(Boolean).join(' · ')}</span>
        </div>
      </div>
      <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1 text-sm">
        {facts.map(
          ([label, value]) =>
            value && (
              <div key={label} className="contents">
                <dt className="text-slate-600">{label}</dt>
                <dd className="min-w-0 break-words">
                  <bdi>{value}</bdi>
                </dd>
              </div>
            ),
        )}
      </dl>
    </section>
  )
}

function LeaveBalance({ balance, accrued, used, pending, has_hire_date }: Leave) {
  if (!has_hire_date) return <p className="text-sm">لا يوجد تاريخ مباشرة مسجل، لذلك لا يمكن حساب الرصيد.</p>
  const left = Math.min(1, Math.max(0, balance / (accrued || 1)))
  const figures = { المستحق: accrued, المستخدم: used, 'قيد الموافقة': pending }
  return (
    <div className="flex flex-wrap items-center gap-6">
      <div className="relative grid size-32 place-content-center text-center">
        <svg aria-hidden viewBox="0 0 36 36" className="absolute inset-0 size-full -rotate-90 fill-none stroke-3">
          <circle cx="18" cy="18" r="16" className="stroke-slate-200" />
          <circle
            cx="18"
            cy="18"
            r="16"
            pathLength={1}
            strokeDasharray={`${left} 1`}
            data-testid="leave-ring"
            className="stroke-brand"
          />
        </svg>
        <strong className="text-2xl">
          <bdi dir="ltr">{balance}</bdi>
        </strong>
        <span className="text-xs text-slate-600">يوم متبقٍ</span>
      </div>
      <dl className="grid grow grid-cols-[1fr_auto] gap-2 text-sm">
        {Object.entries(figures).map(([label, days]) => (
          <div key={label} className="contents">
            <dt>{label}</dt>
            <dd className="font-semibold">{days}</dd>
          </div>
        ))}
      </dl>
      <p className="text-slate-600 text-sm">إجازة سنوية أخذتها ولم تُخصم؟ قدّم طلبًا بتواريخها.</p>
    </div>
  )
}

function Papers({ papers }: { papers: Profile['docs'] }) {
  if (papers.length === 0) return <p className="text-sm">لا توجد تواريخ انتهاء مسجلة.</p>
  return (
    <ul className="space-y-2 text-sm">
      {papers.map(({ key, expiry }) => (
        <li key={key} className="flex flex-wrap items-center gap-x-3">
          <span className="grow">{PAPERS[key]}</span>
          <bdi dir="ltr">{fullDateText(expiry)}</bdi>
          <PaperState days={diffDays(todayISO(), expiry)} />
        </li>
      ))}
    </ul>
  )
}

function PaperState({ days }: { days: number }) {
  if (days < 0) return <Badge tone="risk" text="⚠ منتهية" />
  return days < 60 ? <Badge tone="warn" text={`تنتهي بعد ${daysText(days)}`} /> : <Badge tone="good" text="سارية" />
}
