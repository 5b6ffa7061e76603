import { CircleAlert, CircleCheck, Info, type LucideIcon, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useLanguage } from '../text/language'
import { onToast, type ToastKind, type ToastMessage } from './toasts'

const SHOWN_MS = 10_000

const LOOKS: Record<ToastKind, { Icon: LucideIcon; className: string }> = {
  success: { Icon: CircleCheck, className: 'bg-emerald-700' },
  info: { Icon: Info, className: 'bg-brand' },
  error: { Icon: CircleAlert, className: 'bg-red-700' },
}

/** Shows every toast for ten seconds, the newest lowest. Mounted once a page. */
export function ToastHost() {
  const { t } = useLanguage()
  const [toasts, setToasts] = useState<ToastMessage[]>([])

  const remove = (id: string) => setToasts(shown => shown.filter(toast => toast.id !== id))

  useEffect(
    () =>
      onToast(toast => {
        setToasts(shown => [...shown, toast])
        setTimeout(() => setToasts(shown => shown.filter(({ id }) => id !== toast.id)), SHOWN_MS)
      }),
    [],
  )

  if (toasts.length === 0) return null
  return (
    <div className="pointer-events-none fixed inset-x-0 top-0 z-[1000] flex flex-col items-center gap-2 p-4">
      {toasts.map(({ id, kind, message }) => {
        const { Icon, className } = LOOKS[kind]
        return (
          <div
            key={id}
            data-toast={kind}
            role={kind === 'error' ? 'alert' : 'status'}
            className={`pointer-events-auto flex w-full max-w-md items-start gap-3 rounded-xl p-3 text-sm text-white shadow-lg ${className}`}
          >
            <Icon aria-hidden className="mt-0.5 size-5 shrink-0" />
            <p dir="auto" className="min-w-0 grow break-words leading-6">
              {message}
            </p>
            <button
              type="button"
              data-testid="toast-close"
              aria-label={t('close')}
              onClick={() => remove(id)}
              className="shrink-0 cursor-pointer rounded-md p-0.5 hover:bg-white/20"
            >
              <X aria-hidden className="size-5" />
            </button>
          </div>
        )
      })}
    </div>
  )
}
