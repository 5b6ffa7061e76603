/*
 * Resets the password of a company's owner and shows the temporary one for a limited time. The
 * start button opens a confirmation, which calls the server; the answer goes into component state,
 * and a refusal becomes a toast. While hiding is on, a clock counts the seconds down and the
 * render that finds none left clears the password. Turning hiding off stops the clock, and the
 * operator then removes the password by hand. Unmounting the tab drops it as well.
 */
import { Check, Copy, KeyRound } from 'lucide-react'
import { useEffect, useState } from 'react'
import { callFunction } from '../../foundation/backend/callFunction'
import { CheckField } from '../../foundation/forms/CheckField'
import { StepButton } from '../../foundation/forms/StepButton'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { dangerBtnCls, iconBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useCopy } from '../../foundation/kit/useCopy'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { edgeErrorText } from '../refusals'
import { companyText } from './texts'

const SHOWN_S = 20

/** A password that the operator reads out, with the seconds until it leaves the screen. It is kept nowhere else. */
interface Temporary {
  /**
   * Lives in this component's state only, so setting `temporary` to null takes it off the screen;
   * a copy made with the button is not affected.
   */
  password: string
  /**
   * Keeps its value while the clock is stopped: paused at 15, it goes on from 15.
   */
  left: number
}

/** Lets a company's owner in who is locked out. */
export function TenantAccessTab({ email }: { email: string }) {
  const { lang, t } = useLanguage()
  const text = (key: Parameters<typeof companyText>[1]) => companyText(lang, key)
  const [confirming, setConfirming] = useState(false)
  const [busy, setBusy] = useState(false)
  const [temporary, setTemporary] = useState<Temporary | null>(null)
  // Outlives a single password: the choice also holds for the next one generated.
  const [hides, setHides] = useState(true)
  // Set only when time runs out, not when the operator hides the password himself, who needs no
  // notice of it.
  const [wiped, setWiped] = useState(false)
  const { copied, copy } = useCopy()

  // Changes only when the clock has to start or stop, not with every second, so the effect below
  // doesn't set up a new interval on each tick.
  const counting = hides && temporary !== null
  useEffect(() => {
    if (!counting) return
    // The update works from the current state, because this closure keeps the values of the render
    // that started it. A password removed just before a tick stays null instead of coming back.
    const clock = setInterval(() => setTemporary(shown => shown && { ...shown, left: shown.left - 1 }), 1000)
    return () => clearInterval(clock)
  }, [counting])
  // Setting state while rendering makes React render again before anything reaches the screen, so
  // a countdown of 0 is never seen. It can't loop, since without a password `counting` is false.
  // An effect would first draw the expired password once more.
  if (counting && temporary.left <= 0) {
    setTemporary(null)
    setWiped(true)
  }

  async function reset() {
    setBusy(true)
    // Takes away the notice about the former password before a new one is asked for.
    setWiped(false)
    const { answer, refusal } = await callFunction<{ temp_password: string }>('owner-admin-actions', {
      action: 'reset-password',
      email,
    })
    // Both end after a refusal too, so the start button is back and the operator can try again.
    setBusy(false)
    setConfirming(false)
    // With hiding off, 0 means that no time is granted: as soon as the box is ticked the password
    // goes, where 20 would show it for another 20 seconds.
    if (answer) setTemporary({ password: answer.temp_password, left: hides ? SHOWN_S : 0 })
    else showToast(edgeErrorText(lang, refusal))
  }

  return (
    <div className="grid gap-4">
      <header>
        <h3 className="font-semibold text-slate-900">{text('reset_title')}</h3>
        <p className="mt-1 text-slate-600 text-sm leading-6">{text('reset_hint')}</p>
      </header>

      {!temporary && !confirming && (
        <button
          type="button"
          data-testid="reset-start"
          onClick={() => setConfirming(true)}
          className={`${secondaryBtnCls} justify-self-start`}
        >
          <KeyRound aria-hidden className="size-4" />
          {text('reset_btn')}
        </button>
      )}

      {confirming && (
        <Notice tone="warn" testId="reset-confirm">
          <p>{fillTemplate(text('reset_confirm'), { email: ltr(email) })}</p>
          <div className="mt-2 mb-1 flex flex-wrap gap-2">
            <StepButton testId="reset-go" disabled={busy} onStep={reset} look={dangerBtnCls}>
              {busy ? t('doing') : text('reset_go')}
            </StepButton>
            <button type="button" disabled={busy} onClick={() => setConfirming(false)} className={secondaryBtnCls}>
              {t('cancel')}
            </button>
          </div>
        </Notice>
      )}

      {temporary && (
        <section data-testid="temp-box" className="grid gap-2 rounded-xl border border-brand-line bg-brand-tint p-4">
          <h4 className="font-medium text-brand-dark text-sm">{text('temp_pw')}</h4>
          <div dir="ltr" className="flex items-center gap-2">
            <code data-testid="temp-pw" className="select-all rounded-lg bg-white px-3 py-2 text-lg text-slate-900">
              {temporary.password}
            </code>
            <button
              type="button"
              data-testid="temp-copy"
              aria-label={text('temp_copy')}
              onClick={() => copy(temporary.password)}
              className={iconBtnCls}
            >
              {copied ? <Check aria-hidden className="size-5" /> : <Copy aria-hidden className="size-5" />}
            </button>
          </div>
          {hides ? (
            <p data-testid="temp-countdown" className="text-slate-700 text-sm">
              {fillTemplate(text('temp_hides'), { n: temporary.left })}
            </p>
          ) : (
            <button
              type="button"
              data-testid="temp-hide"
              onClick={() => setTemporary(null)}
              className={`${secondaryBtnCls} justify-self-start`}
            >
              {text('hide_now')}
            </button>
          )}
          <p className="text-slate-600 text-sm leading-6">{text('temp_note')}</p>
        </section>
      )}

      {wiped && (
        <p role="status" data-testid="temp-wiped" className="text-slate-700 text-sm">
          {text('temp_wiped')}
        </p>
      )}

      <div className="border-slate-200 border-t pt-3">
        <CheckField testId="reveal20" checked={hides} onChange={setHides} label={text('reveal_toggle')} />
        <p className="text-slate-600 text-sm leading-6">{text('reveal_hint')}</p>
      </div>
    </div>
  )
}
