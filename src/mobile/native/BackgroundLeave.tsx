/*
 * Asks for consent to background positions, then feeds each position to the leave timer and
 * reports a leave through onLeft. Watching needs an active shift, at least one site, the native
 * app and consent; when one of them goes, the effect's cleanup ends the watcher. The question is
 * shown only while consent is what is missing, he hasn't declined today and the screen isn't
 * locked.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import type { Fix, PhoneZone } from '../../attendance/phone/phoneZone'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import {
  declineForToday,
  giveBackgroundConsent,
  hasBackgroundConsent,
  hasDeclinedToday,
  watchBackgroundPosition,
} from './backgroundPosition'
import { isNativeApp } from './bridge'
import { INSIDE, stepLeaveTimer } from './leaveTimer'

interface BackgroundLeaveProps {
  /** He has checked in and not out. */
  active: boolean
  /** Nobody is there to be asked; whoever has agreed is followed all the same. */
  locked?: boolean
  sites: readonly PhoneZone[]
  /** Whether he may go out at a moment. */
  isPaused?: (now: number) => boolean
  onLeft: (fix: Fix, leftAt: number) => void
}

/** In the Android app, notices that somebody leaves work also with the screen off, once he has agreed to it. */
export function BackgroundLeave({ active, locked, sites, isPaused, onLeft }: BackgroundLeaveProps) {
  // Both answers are read from storage once, on mounting; after that only the buttons below change
  // them.
  const [agreed, setAgreed] = useState(hasBackgroundConsent)
  const [declined, setDeclined] = useState(hasDeclinedToday)
  const canWatch = active && sites.length > 0 && isNativeApp()
  const watching = canWatch && agreed

  // An effect event sees the latest sites, isPaused and onLeft without being a dependency, so new
  // props don't restart the watcher.
  const step = useEffectEvent((timer: typeof INSIDE, fix: Fix) => {
    const now = Date.now()
    // A permitted absence also resets the timer: time outside counts from the first clear position
    // after it.
    if (isPaused?.(now)) return INSIDE
    const { next, leave } = stepLeaveTimer(timer, fix, sites, now)
    if (leave) onLeft(fix, leave.leftAt)
    return next
  })
  useEffect(() => {
    if (!watching) return
    // Belongs to one watch, so a new check-in starts from INSIDE. Once a leave is told, the timer
    // stays fired and keeps quiet until a pause or a new watch.
    let timer = INSIDE
    return watchBackgroundPosition(fix => {
      timer = step(timer, fix)
    })
  }, [watching])

  // Comes after the effect, so being locked hides the question but doesn't stop the watching.
  if (!canWatch || agreed || declined || locked) return null
  function accept() {
    giveBackgroundConsent()
    setAgreed(true)
  }
  function decline() {
    declineForToday()
    setDeclined(true)
  }
  return <Disclosure onAccept={accept} onDecline={decline} />
}

/**
 * Kept outside the component so that the ref stays the same function; React would call a new one
 * again on each render.
 */
const openDialog = (dialog: HTMLDialogElement | null) => dialog?.showModal()

/**
 * Dismissing the dialog, as with Escape, counts as declining for today.
 */
function Disclosure({ onAccept, onDecline }: { onAccept: () => void; onDecline: () => void }) {
  return (
    <dialog
      ref={openDialog}
      onCancel={onDecline}
      data-testid="bgloc-disclosure"
      aria-labelledby="bgloc-title"
      className="m-auto w-[min(92vw,28rem)] space-y-3 rounded-2xl bg-white p-5 text-sm leading-6 text-slate-700 backdrop:bg-black/40"
    >
      <h2 id="bgloc-title" className="text-lg font-semibold text-slate-900">
        استخدام موقعك في الخلفية
      </h2>
      <p>
        يجمع تطبيق «نافو» موقعك <strong>حتى عند إغلاق التطبيق أو إطفاء الشاشة</strong>، ولا يفعل ذلك إلا بعد تسجيل حضورك
        وطوال فترة دوامك.
      </p>
      <p>
        الغرض الوحيد: معرفة خروجك من موقع العمل لتسجيل انصرافك تلقائياً بدقة. لا يُستخدم الموقع للإعلانات ولا يُشارك مع أي
        جهة خارج شركتك.
      </p>
      <p>
        على أندرويد اختر «السماح طوال الوقت» عندما يطلب النظام ذلك. يظهر إشعار دائم أثناء المتابعة، ويتوقف فور تسجيل
        انصرافك.
      </p>
      <div className="grid gap-2 pt-2">
        <button type="button" data-testid="bgloc-accept" onClick={onAccept} className={primaryBtnCls}>
          أوافق وأتابع
        </button>
        <button type="button" data-testid="bgloc-decline" onClick={onDecline} className={secondaryBtnCls}>
          ليس الآن
        </button>
      </div>
    </dialog>
  )
}
