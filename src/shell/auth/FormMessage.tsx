import { useLanguage } from '../../foundation/text/language'

const LOOKS = {
  error: 'border-rose-200 bg-rose-50 text-rose-800',
  notice: 'border-emerald-200 bg-emerald-50 text-emerald-900',
}

interface FormMessageProps {
  /** The key of a text, or a text itself; nothing shows when it is empty. */
  text: string | undefined
  testId: string
  kind?: keyof typeof LOOKS
}

/** What a sign-in form has to say. */
export function FormMessage({ text, testId, kind = 'error' }: FormMessageProps) {
  const { t } = useLanguage()
  if (!text) return null
  return (
    <p
      role={kind === 'error' ? 'alert' : 'status'}
      data-testid={testId}
      dir="auto"
      className={`rounded-lg border px-3.5 py-2.5 text-sm leading-6 ${LOOKS[kind]}`}
    >
      {t(text)}
    </p>
  )
}
