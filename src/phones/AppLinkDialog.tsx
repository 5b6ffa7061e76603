/*
 * Offers the link to the app for copying, or as an invitation to one chosen employee. Choosing a
 * person only changes whom `SendInvitation` addresses and the name in the text; the link can be
 * copied without any choice.
 */
import { Copy } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Employee } from '../foundation/backend/schema'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { inputCls, secondaryBtnCls } from '../foundation/kit/theme'
import { useCopy } from '../foundation/kit/useCopy'
import { PersonInput } from '../foundation/records/PersonInput'
import { useLanguage } from '../foundation/text/language'
import { appLink, inviteText } from './invitation'
import { SendInvitation } from './SendInvitation'
import { phoneText } from './texts'

/** Brings the app to employees before they have a code. */
export function AppLinkDialog({ employees }: { employees: readonly Employee[] }) {
  const { lang } = useLanguage()
  const [to, setTo] = useState('')
  const { copied, copy } = useCopy()
  // Only an explicit `false` takes somebody off the list. An employee whose `active` is null or
  // not set still counts as active.
  const active = useMemo(() => employees.filter(employee => employee.active !== false), [employees])
  // Undefined until somebody is chosen, since `to` starts empty. It is looked up among the active
  // ones, so a person who becomes inactive while the dialog is open is no longer addressed.
  const employee = active.find(({ id }) => id === to)
  // The invitation is written from the name alone. Unlike the one in `ActivationCodeDialog` it
  // gets neither a code nor an employee number.
  return (
    <div className="grid gap-4 text-sm">
      <code dir="ltr" className="select-all break-all rounded-lg bg-slate-100 px-3 py-2 text-left">
        {appLink()}
      </code>
      <p className="text-slate-600">{phoneText(lang, 'link_hint')}</p>
      <FieldLabel label={phoneText(lang, 'link_to')}>
        <PersonInput
          kind="employee"
          among={active}
          data-testid="mob-link-to"
          value={to}
          onChoose={setTo}
          className={inputCls}
        />
      </FieldLabel>
      <div className="flex flex-wrap gap-2">
        <button type="button" data-testid="mob-link-copy" onClick={() => copy(appLink())} className={secondaryBtnCls}>
          <Copy aria-hidden className="size-4" />
          {phoneText(lang, copied ? 'copied' : 'copy')}
        </button>
        <SendInvitation id="mob-link" to={employee} text={inviteText(lang, { name: employee?.name })} />
      </div>
    </div>
  )
}
