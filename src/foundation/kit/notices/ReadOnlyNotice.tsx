import { type Authority, lackedAuthority } from '../../access/permissions'
import { fillTemplate } from '../../text/fillTemplate'
import { useLanguage } from '../../text/language'
import { useWorkspace } from '../../workspace'
import { useMedia } from '../useMedia'
import { useOneLine } from './useOneLine'

/**
 * Tells whoever lacks the right to some buttons of a screen which it is, by its name in the employee's form. Tabs say in
 * their list what their buttons take, and their workspace shows this line. Where the database lacks what the screen needs,
 * no right would help.
 */
export function ReadOnlyNotice({ takes, className = '' }: { takes: readonly Authority[]; className?: string }) {
  const { t } = useLanguage()
  const line = useOneLine(useMedia('(width < 48rem)', false))
  const lacked = lackedAuthority(useWorkspace(), takes)
  if (!lacked) return null
  const right = t(
    lacked === 'admin' ? 'perm_admin' : lacked === 'any' ? 'perm_approvals_title' : `perm_approve_${lacked}`,
  )
  return (
    <div
      data-testid="read-only"
      className={`flex items-center text-slate-600 text-xs leading-4 group-has-data-missing/module:hidden max-md:justify-between max-md:[&>button]:-my-2 ${className}`}
    >
      <p ref={line.words} className={`min-w-0 md:text-balance ${line.look}`}>
        {fillTemplate(t('read_only'), { right })}
      </p>
      {line.more}
    </div>
  )
}
