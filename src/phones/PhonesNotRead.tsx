import { isNotEnabled } from '../foundation/backend/notEnabled'
import { Notice } from '../foundation/kit/notices/Notice'
import { NotLoaded } from '../foundation/kit/screens/NotLoaded'
import { useLanguage } from '../foundation/text/language'
import { phoneText } from './texts'

interface PhonesNotReadProps {
  /** Begins the test ids. */
  id: string
  error: { code?: string } | null
  onRetry: () => void
}

/** Says why there is nothing about phones, and offers another try where that can help. */
export function PhonesNotRead({ id, error, onRetry }: PhonesNotReadProps) {
  const { lang } = useLanguage()
  const reason = isNotEnabled(error) ? 'missing' : error?.code === '42501' ? 'denied' : null
  if (!reason) return <NotLoaded id={id} onRetry={onRetry} />
  return (
    <Notice tone="warn" testId={`${id}-${reason}`}>
      {phoneText(lang, reason)}
    </Notice>
  )
}
