import { LogIn, LogOut } from 'lucide-react'
import { useState } from 'react'
import { callFunction } from '../../foundation/backend/callFunction'
import { StepButton } from '../../foundation/forms/StepButton'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { cardCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { useWorkspace } from '../../foundation/workspace'
import { currentPosition } from '../sites/position'
import { useShiftsInForce } from '../useShiftsInForce'
import { formatClock12h } from '../zoneMath'
import { checkInText } from './texts'

const POSITION_MS = 12_000

/** Why the server refuses, by its code. */
const REFUSALS: Record<string, Parameters<typeof checkInText>[1]> = {
  no_site_assigned: 'no_site',
  no_location: 'no_location',
  outside_site: 'outside',
  not_checked_in: 'in_first',
  already_out: 'already_out',
  changed: 'changed',
}

/** Whoever sits here checks in and out, at a site that is open to him. The server says when and where that is. */
export function SelfPunch() {
  const { lang } = useLanguage()
  const { acting } = useWorkspace()
  const { employees, sites, loading, onRetry } = useShiftsInForce()
  const [punching, setPunching] = useState(false)
  const me = employees.find(({ id }) => id === acting?.id)
  if (!me) return null
  const fenced = sites.some(({ active }) => active)

  async function selfPunch(way: 'in' | 'out', employee: string) {
    const position = fenced ? await currentPosition(POSITION_MS) : null
    const { answer, refusal, reason } = await callFunction<{ time: string }>('attendance-desk', {
      way,
      employee,
      lat: position?.lat,
      lng: position?.lng,
    })
    if (answer) {
      const time = apart(formatClock12h(answer.time, lang))
      const text = checkInText(lang, way === 'in' ? 'checked_in' : 'checked_out')
      return showToast(fillTemplate(text, { time }), 'success')
    }
    const why = REFUSALS[refusal]
    if (why) showToast(fillTemplate(checkInText(lang, why), { n: reason }))
    else tellFailure({ message: refusal })
  }

  const button = (way: 'in' | 'out', Icon: typeof LogIn) => (
    <StepButton
      testId={`punch-${way}`}
      disabled={punching || (loading && !onRetry)}
      onStep={async () => {
        setPunching(true)
        await selfPunch(way, me.id)
        setPunching(false)
      }}
      look={secondaryBtnCls}
    >
      <Icon aria-hidden className="size-4 rtl:-scale-x-100" />
      {checkInText(lang, `punch_${way}`)}
    </StepButton>
  )
  return (
    <section data-testid="self-punch" className={`${cardCls} flex flex-wrap items-center gap-x-3 gap-y-2 px-3 py-1.5`}>
      <div className="min-w-0 grow text-sm leading-5">
        {/* Arabic letters would join across the gap without the blank. */}
        <bdi className="me-1 font-medium">{me.name}</bdi>{' '}
        <span className="text-slate-600">{checkInText(lang, fenced ? 'must_be_there' : 'no_fence')}</span>
      </div>
      {button('in', LogIn)}
      {button('out', LogOut)}
    </section>
  )
}
