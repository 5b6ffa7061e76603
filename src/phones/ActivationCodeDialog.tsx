/*
 * Shows a freshly issued activation code with the time it has left, and offers to copy it or to
 * send it in an invitation. The countdown from `expires_at` governs both ways out: at zero neither
 * can be used any more.
 */
import { Copy } from 'lucide-react'
import type { Employee } from '../foundation/backend/schema'
import { secondaryBtnCls } from '../foundation/kit/theme'
import { useCopy } from '../foundation/kit/useCopy'
import { useLanguage } from '../foundation/text/language'
import { ltr } from '../foundation/text/ltr'
import { inviteText } from './invitation'
import type { ActivationCode } from './jsonColumns'
import { SendInvitation } from './SendInvitation'
import { groupedCode, ShownCode, useSecondsLeft } from './ShownCode'
import { phoneText } from './texts'

export interface IssuedCode extends ActivationCode {
  /**
   * Undefined when the id isn't among the employees loaded; the code is then shown without a name.
   */
  employee: Employee | undefined
}

/** A code that was just made, to be read out or sent. */
export function ActivationCodeDialog({ code, expires_at, employee_code, employee }: IssuedCode) {
  const { lang } = useLanguage()
  // One count for the whole dialog, so the code shown and the two buttons agree on when it has run
  // out.
  const left = useSecondsLeft(expires_at)
  const { copied, copy } = useCopy()
  // The invitation carries the code in its grouped form, while the copy button takes it ungrouped,
  // as it was issued.
  const invitation = inviteText(lang, { name: employee?.name, code: groupedCode(code), number: employee_code })
  return (
    <div data-testid="mob-code-modal" className="grid gap-4 text-sm">
      <p>
        {phoneText(lang, 'code_for')}: <b>{employee?.name}</b> ({ltr(employee_code)})
      </p>
      <ShownCode testId="mob-code" code={code} left={left} />
      <p className="text-slate-600">
        {phoneText(lang, 'code_hint')} {phoneText(lang, 'code_once')}
      </p>
      <div className="flex flex-wrap gap-2">
        <button type="button" disabled={left === 0} onClick={() => copy(code)} className={secondaryBtnCls}>
          <Copy aria-hidden className="size-4" />
          {phoneText(lang, copied ? 'copied' : 'copy')}
        </button>
        <SendInvitation id="mob-code" to={employee} text={invitation} disabled={left === 0} />
      </div>
    </div>
  )
}
