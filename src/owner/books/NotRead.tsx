import type { PostgrestError } from '@supabase/supabase-js'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import { failureReason } from '../../foundation/forms/saveMessages'
import { Notice } from '../../foundation/kit/notices/Notice'
import { useLanguage } from '../../foundation/text/language'

interface NotReadProps {
  error: PostgrestError
  /** Names the file that the database lacks. */
  missing: string
  testId: string
}

/** Why a part of the books isn't shown, and what the server said of it. */
export function NotRead({ error, missing, testId }: NotReadProps) {
  const { lang } = useLanguage()
  const reason = isNotEnabled(error) ? missing : failureReason(error, lang)
  return (
    <Notice tone="warn" testId={testId}>
      {reason}
      {reason !== error.message && (
        <bdi dir="ltr" className="block text-xs">
          {error.message}
        </bdi>
      )}
    </Notice>
  )
}
