import type { LucideIcon } from 'lucide-react'
import { Notice } from '../kit/notices/Notice'
import { primaryBtnCls } from '../kit/theme'
import type { TextKey } from '../text/dictionary'
import { useLanguage } from '../text/language'
import { SAID_IN_ARABIC } from './authErrors'

/** For a form or a part of one: its fields and messages under each other. */
export const formCls = 'grid gap-4 *:mb-0'

/** What a page before the workspace is for. */
export function GateHeading({ icon: Icon, title, text }: { icon: LucideIcon; title: TextKey; text: TextKey }) {
  const { t } = useLanguage()
  return (
    <header className="mb-6 grid justify-items-center gap-3 text-center">
      <span className="grid size-12 place-content-center rounded-2xl bg-brand-soft text-brand">
        <Icon aria-hidden className="size-6" />
      </span>
      <h1 className="text-balance font-semibold text-slate-900 text-xl">{t(title)}</h1>
      <p className="text-balance text-slate-600 text-sm leading-6">{t(text)}</p>
    </header>
  )
}

interface FormMessageProps {
  /** The key of a text, or a text itself; nothing shows when there is none. */
  text: string | undefined
  testId: string
  kind?: keyof typeof TONES
}
const TONES = { error: 'risk', notice: 'good', info: 'info' } as const

export function FormMessage({ text, testId, kind = 'error' }: FormMessageProps) {
  const { lang, tryText } = useLanguage()
  if (!text) return null
  const inArabic = lang === 'ar' && SAID_IN_ARABIC[text]
  return (
    <Notice tone={TONES[kind]} role={kind === 'error' ? 'alert' : 'status'}>
      {inArabic && <p>{inArabic}</p>}
      <p data-testid={testId} className={inArabic ? 'text-xs leading-5' : undefined}>
        <bdi>{tryText(text)}</bdi>
      </p>
    </Notice>
  )
}

interface SubmitButtonProps {
  /** The key of its text. */
  label: TextKey
  testId: string
  busy: boolean
  disabled?: boolean
}

export function SubmitButton({ label, testId, busy, disabled = false }: SubmitButtonProps) {
  const { t } = useLanguage()
  return (
    <button type="submit" data-testid={testId} disabled={busy || disabled} className={`${primaryBtnCls} w-full py-2.5`}>
      {t(busy ? 'doing' : label)}
    </button>
  )
}
