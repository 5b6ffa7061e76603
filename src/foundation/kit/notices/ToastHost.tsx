import { CircleAlert, CircleCheck, Info, type LucideIcon, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { failureText } from '../../forms/refusalTexts'
import { StepButton } from '../../forms/StepButton'
import { useStore } from '../../store'
import { storedLang, useLanguage } from '../../text/language'
import { openDialogs } from '../dialogs/dialogs'
import { tellHeight } from '../screens/tellHeight'
import { toastPlace } from './ToastPlace'
import { onToast, type ToastKind, type ToastMessage } from './toasts'

const SHOWN_MS = 10_000
const GLANCE_MS = 5_000

/** That all went well is seen at a glance. */
const isGlance = ({ kind, actions }: ToastMessage) => kind === 'success' && actions.length === 0

const LOOKS: Record<ToastKind, { Icon: LucideIcon; className: string }> = {
  success: { Icon: CircleCheck, className: 'bg-emerald-700' },
  info: { Icon: Info, className: 'bg-brand' },
  error: { Icon: CircleAlert, className: 'bg-red-700' },
}

/** That nothing answers is over once something was done. */
const isOutage = ({ message }: ToastMessage) =>
  (['no_connection', 'no_answer'] as const).some(failure => message.includes(failureText(storedLang(), failure)))

/** A message that begins with a sign has it twice beside the icon. */
const LEADING_SIGN = /^(✅|⚠️|🔒)\s*/u

/** Dialogs begin below the messages, so that none covers what a dialog is about. */
const makeRoom = tellHeight('--toasts')

const PLACES = {
  top: 'fixed inset-x-0 top-0 items-center p-2 sm:p-3',
  foot: 'fixed inset-x-0 bottom-(--foot-bar,0px) items-end p-2 sm:p-3',
}

/**
 * Shows every toast for some seconds, the newest lowest. What is told again, as by every table during one outage, takes
 * the place of the earlier message. Mounted once a page. They stand at its foot, above an open dialog, or where a screen
 * has a place for them (`ToastPlace`).
 */
export function ToastHost() {
  const { t } = useLanguage()
  const [toasts, setToasts] = useState<ToastMessage[]>([])
  const isCovered = useStore(openDialogs, ({ count }) => count > 0)
  const offered = useStore(toastPlace, ({ at }) => at)
  const place = isCovered ? 'top' : offered
  const isOver = typeof place === 'string'

  const remove = (id: string) => setToasts(shown => shown.filter(toast => toast.id !== id))

  useEffect(
    () =>
      onToast(toast => {
        setToasts(shown => {
          const isAnswered = toast.kind !== 'error'
          const others = shown.filter(one => one.message !== toast.message && !(isAnswered && isOutage(one)))
          if (others.some(({ message }) => message.includes(toast.message))) return others
          // Two have room over the footer; who works quickly has seen the others.
          const seen = isGlance(toast) ? others.filter(isGlance).slice(0, -1) : []
          return [...others.filter(one => !seen.includes(one)), toast]
        })
        setTimeout(
          () => setToasts(shown => shown.filter(({ id }) => id !== toast.id)),
          isGlance(toast) ? GLANCE_MS : SHOWN_MS,
        )
      }),
    [],
  )

  // Who opens a dialog has seen that all went well before it.
  useEffect(() => {
    if (isCovered) setToasts(shown => shown.filter(toast => !isGlance(toast)))
  }, [isCovered])

  if (toasts.length === 0) return null
  const shown = (
    <div
      ref={place === 'top' ? makeRoom : undefined}
      className={`pointer-events-none flex flex-col gap-2 ${isOver ? `z-[1000] ${PLACES[place]}` : 'items-center'}`}
    >
      {toasts.map(({ id, kind, message, actions }) => {
        const { Icon, className } = LOOKS[kind]
        return (
          <div
            key={id}
            data-toast={kind}
            role={kind === 'error' ? 'alert' : 'status'}
            className={`pointer-events-auto flex w-full max-w-xl items-start gap-2.5 rounded-xl px-3 py-2.5 text-sm leading-5 text-white shadow-lg ${className}`}
          >
            <Icon aria-hidden className="size-5 shrink-0" />
            <p className="min-w-0 grow break-words [unicode-bidi:plaintext]">{message.replace(LEADING_SIGN, '')}</p>
            {actions.map(({ label, run }) => (
              <StepButton
                key={label}
                testId="toast-action"
                onStep={() => {
                  remove(id)
                  return run()
                }}
                look="-my-1 shrink-0 cursor-pointer rounded-md px-2 py-1 font-semibold underline-offset-4 hover:bg-white/20 hover:underline"
              >
                {label}
              </StepButton>
            ))}
            <button
              type="button"
              data-testid="toast-close"
              aria-label={t('close')}
              onClick={() => remove(id)}
              className="-m-0.5 shrink-0 cursor-pointer rounded-md p-0.5 hover:bg-white/20"
            >
              <X aria-hidden className="size-5" />
            </button>
          </div>
        )
      })}
    </div>
  )
  return isOver ? shown : createPortal(shown, place)
}
