import { Notice } from '../../foundation/kit/notices/Notice'
import { useLanguage } from '../../foundation/text/language'
import { staffLoginText } from './texts'

/** One press selects it whole. */
export const secretCls = 'cursor-text select-all font-mono text-slate-900 text-sm'

/** A temporary password, for whoever hands it over. */
export function HandoverNote({ password, className }: { password: string; className?: string }) {
  const { lang } = useLanguage()
  return (
    <Notice tone="good" role="status" testId="staff-login-handover" className={className}>
      {staffLoginText(lang, 'handover')}{' '}
      <bdi dir="ltr" className={`${secretCls} font-bold`}>
        {password}
      </bdi>
    </Notice>
  )
}
