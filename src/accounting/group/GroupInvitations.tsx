import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { StepButton } from '../../foundation/forms/StepButton'
import { showToast } from '../../foundation/kit/notices/toasts'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { riyadhDate } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { callGroup } from './callGroup'
import { groupOutcomeText, groupText, MEMBER_STATUSES } from './texts'

/** A group that wants to read the company's totals, or does so. */
export interface GroupInvitation {
  id: string
  group_name: string
  status: 'invited' | 'accepted'
  /** When the group's owner read them last. */
  last_access: string | null
}

interface GroupInvitationsProps {
  invitations: GroupInvitation[]
  canManage: boolean
  onAnswered: () => Promise<void>
}

/** The groups that the company is invited to or takes part in. */
export function GroupInvitations({ invitations, canManage, onAnswered }: GroupInvitationsProps) {
  const { lang } = useLanguage()
  const [name, setName] = useState('')
  const [title, setTitle] = useState('')
  const [busy, setBusy] = useState(false)

  async function respond(id: string, p_accept: boolean) {
    if (p_accept && (name.trim().split(/\s+/).length < 3 || title.trim().length < 2)) {
      showToast(groupOutcomeText(lang, 'consent_req'))
      return false
    }
    setBusy(true)
    const answer = { p_id: id, p_accept, p_name: name, p_title: title }
    const done = await callGroup(supabase.rpc('respond_group_invitation', answer))
    if (done) {
      showToast(groupOutcomeText(lang, p_accept ? 'accepted' : 'declined'), 'success')
      await onAnswered()
    }
    setBusy(false)
    return done !== null
  }

  async function leave(id: string) {
    setBusy(true)
    if (await callGroup(supabase.rpc('leave_group', { p_id: id }))) {
      showToast(MEMBER_STATUSES.revoked[lang], 'success')
      await onAnswered()
    }
    setBusy(false)
  }

  return (
    <section data-testid="grp-inbox">
      <h3 className="mb-1 font-semibold text-slate-900">{groupText(lang, 'inbox')}</h3>
      <ul className="divide-y divide-slate-100 border-slate-100 border-y">
        {invitations.map(({ id, group_name, status, last_access }) => (
          <li key={id} data-testid={`grp-inv-${id}`} className="py-3">
            <p className="text-slate-800">
              <bdi className="font-semibold">{group_name}</bdi> ({groupText(lang, 'inv_from')}) —{' '}
              {MEMBER_STATUSES[status][lang]}
            </p>
            {status !== 'invited' ? (
              <div className="mt-1 flex flex-wrap items-center justify-between gap-x-4 gap-y-2 text-slate-600">
                <p>
                  {groupText(lang, 'shared')}
                  {last_access && ` · ${groupText(lang, 'last')}: ${ltr(riyadhDate(last_access))}`}
                </p>
                {canManage && (
                  <StepButton
                    testId={`grp-leave-${id}`}
                    disabled={busy}
                    onStep={() => leave(id)}
                    look={`${secondaryBtnCls} ${compactBtnCls}`}
                  >
                    {groupText(lang, 'leave')}
                  </StepButton>
                )}
              </div>
            ) : (
              canManage && (
                <Form
                  id={`grp-consent-${id}`}
                  className="mt-1 max-w-2xl"
                  recordName={null}
                  onSave={() => respond(id, true)}
                  incomplete={busy}
                  saveLabel={groupText(lang, 'accept')}
                  saveTestId={`grp-accept-${id}`}
                  foot={
                    <StepButton
                      testId={`grp-decline-${id}`}
                      disabled={busy}
                      onStep={() => respond(id, false)}
                      look={secondaryBtnCls}
                    >
                      {groupText(lang, 'decline')}
                    </StepButton>
                  }
                >
                  <p className="mb-3 text-slate-600">{groupText(lang, 'consent')}</p>
                  <div className="grid gap-x-4 sm:grid-cols-2">
                    <FieldLabel label={groupText(lang, 'cname')}>
                      <input
                        data-testid="grp-c-name"
                        value={name}
                        onChange={({ target }) => setName(target.value)}
                        className={inputCls}
                      />
                    </FieldLabel>
                    <FieldLabel label={groupText(lang, 'ctitle')}>
                      <input
                        data-testid="grp-c-title"
                        value={title}
                        onChange={({ target }) => setTitle(target.value)}
                        className={inputCls}
                      />
                    </FieldLabel>
                  </div>
                </Form>
              )
            )}
          </li>
        ))}
      </ul>
    </section>
  )
}
