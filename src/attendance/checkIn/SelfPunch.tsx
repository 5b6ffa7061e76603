import { LogIn, LogOut } from 'lucide-react'
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Employee } from '../../foundation/backend/schema'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { cardCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { showToast } from '../../foundation/kit/toasts'
import { addDays, todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { useWorkspace } from '../../foundation/workspace'
import { attendanceDay } from '../attendanceDay'
import { checkGeofence } from '../checkGeofence'
import { currentPosition } from '../sites/position'
import { storeDays } from '../useDays'
import { useShiftsInForce } from '../useShiftsInForce'
import { formatClock12h } from '../zoneMath'
import { openSites } from './openSites'
import { punchedDay } from './punchedDay'
import { checkInText } from './texts'

const POSITION_MS = 12_000

/** Whoever sits here checks in and out, at a site that is open to him. */
export function SelfPunch() {
  const { lang } = useLanguage()
  const { acting, actorName } = useWorkspace()
  const { employees, sites, shiftOn, rulesOf, loading } = useShiftsInForce()
  const [punching, setPunching] = useState(false)
  const me = employees.find(({ id }) => id === acting?.id)
  if (!me) return null
  const fenced = sites.some(({ active }) => active)

  const refuse = (key: Parameters<typeof checkInText>[1], values = {}) => {
    showToast(fillTemplate(checkInText(lang, key), values))
    return undefined
  }

  /** The site where he is, null where none is asked for; undefined keeps him out. */
  async function siteOf({ id }: Employee): Promise<string | null | undefined> {
    if (!fenced) return null
    const open = openSites(sites, id, todayISO())
    if (open.length === 0) return refuse('no_site')
    const answer = checkGeofence(await currentPosition(POSITION_MS), open)
    if ('reason' in answer) return refuse('no_location')
    return answer.ok ? answer.site : refuse('outside', { n: answer.required && answer.distance })
  }

  async function selfPunch(way: 'in' | 'out', employee: Employee) {
    const site = await siteOf(employee)
    if (site === undefined) return
    // The server's clock counts, and the device's can be a day off.
    const { data, error } = await supabase.rpc('attendance_period', {
      ...{ p_from: addDays(-2), p_to: addDays(1), p_employee: employee.id },
    })
    if (error) return tellFailure(error)

    const dayOf = (date: string) => data.days.find(day => day.date === date)
    const punched = punchedDay(way, data.now, date => shiftOn(employee, date), dayOf)
    if (!punched) return refuse('in_first')
    const { date } = punched
    const day = attendanceDay({
      shift: shiftOn(employee, date),
      policy: rulesOf(employee),
      status: 'present',
      ...punched,
    })
    if (!day.ok) return refuse('type_time')
    const sent = { ...day.row, employee_id: employee.id, date, version: dayOf(date)?.version ?? null }
    const answers = await storeDays([{ ...sent, source: 'mobile', ...(site && { site_name: site }) }], actorName)
    if (!answers) return
    if (!answers[0]?.saved) return refuse('changed')
    const time = apart(formatClock12h(data.now.slice(11), lang))
    showToast(fillTemplate(checkInText(lang, way === 'in' ? 'checked_in' : 'checked_out'), { time }), 'success')
  }

  const button = (way: 'in' | 'out', Icon: typeof LogIn) => (
    <button
      type="button"
      data-testid={`punch-${way}`}
      disabled={punching || loading}
      onClick={async () => {
        setPunching(true)
        await selfPunch(way, me)
        setPunching(false)
      }}
      className={secondaryBtnCls}
    >
      <Icon aria-hidden className="size-4 rtl:-scale-x-100" />
      {checkInText(lang, `punch_${way}`)}
    </button>
  )
  return (
    <section data-testid="self-punch" className={`${cardCls} flex flex-wrap items-center gap-x-3 gap-y-2 px-3 py-1.5`}>
      <div className="min-w-0 grow text-sm leading-5">
        {/* Arabic letters would join across the gap without the blank. */}
        <b className="me-1 font-medium">{me.name}</b>{' '}
        <span className="text-slate-600">{checkInText(lang, fenced ? 'must_be_there' : 'no_fence')}</span>
      </div>
      {button('in', LogIn)}
      {button('out', LogOut)}
    </section>
  )
}
