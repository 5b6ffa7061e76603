import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { CompanyGroup, GroupMember } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { type TableSource, unreadOf } from '../../foundation/backend/useTenantTable'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { StepButton } from '../../foundation/forms/StepButton'
import { showToast } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { compactBtnCls, inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { StatusBadge } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { isEmailAddress } from '../../foundation/text/emailAddress'
import { useLanguage } from '../../foundation/text/language'
import { callGroup } from './callGroup'
import { consolidateGroup, type GroupReport } from './consolidateGroup'
import { GroupEliminations } from './GroupEliminations'
import { GroupReportTable } from './GroupReportTable'
import { groupOutcomeText, groupText, MEMBER_STATUSES } from './texts'

const OLDEST_FIRST = { ascending: true }

/** The company's own group: who is in it, what they owe each other, and their statements together. */
export function GroupManagement({ group }: { group: CompanyGroup }) {
  const { lang } = useLanguage()
  const members = useOptionalTenantTable('group_members', OLDEST_FIRST)
  const eliminations = useOptionalTenantTable('group_eliminations', OLDEST_FIRST)
  const [from, setFrom] = useState('')
  const [to, setTo] = useState(todayISO)
  const [running, setRunning] = useState(false)
  const [report, setReport] = useState<GroupReport | null>(null)

  const ofGroup = (row: { group_id: string }) => row.group_id === group.id
  const companies = members.rows.filter(ofGroup)
  const eliminated = eliminations.rows.filter(ofGroup)

  // Without them the companies would seem to owe each other nothing.
  const unread = unreadOf(members, eliminations)

  async function run() {
    setRunning(true)
    const period = { p_from: from || null, p_to: to || null }
    const answer = await callGroup(supabase.rpc('group_trial_balance', { p_group: group.id, ...period }))
    setRunning(false)
    if (!answer) return
    const rows = answer.data.map(row => ({ ...row, member_label: row.member_label || groupText(lang, 'self') }))
    setReport(consolidateGroup(rows, { members: companies, eliminations: eliminated, to: to || todayISO() }))
  }

  return (
    <>
      <section className="min-w-0">
        <h3 className="mb-1 font-semibold text-slate-900">
          {groupText(lang, 'mygroup')}: <bdi>{group.name}</bdi> — {groupText(lang, 'members')}
        </h3>
        <GroupCompanies groupId={group.id} companies={companies} members={members} />
      </section>
      <GroupEliminations
        groupId={group.id}
        companies={companies.filter(({ status }) => status === 'accepted')}
        rows={eliminated}
        eliminations={eliminations}
      />
      <section className="min-w-0 border-slate-200 border-t pt-4">
        {unread && !unread.loading ? (
          <NotLoaded id="grp-run" onRetry={unread.refresh} />
        ) : (
          <div className="flex flex-wrap items-end gap-3">
            <FieldLabel label={groupText(lang, 'from')} className="mb-0! w-40">
              <DateInput data-testid="grp-from" value={from} onChange={({ target }) => setFrom(target.value)} />
            </FieldLabel>
            <FieldLabel label={groupText(lang, 'to')} className="mb-0! w-40">
              <DateInput data-testid="grp-to" value={to} onChange={({ target }) => setTo(target.value)} />
            </FieldLabel>
            <button
              type="button"
              data-testid="grp-run"
              disabled={running || members.loading || eliminations.loading}
              onClick={run}
              className={primaryBtnCls}
            >
              {groupText(lang, 'run')}
            </button>
          </div>
        )}
        {report && <GroupReportTable res={report} />}
      </section>
    </>
  )
}

interface GroupCompaniesProps {
  groupId: string
  companies: GroupMember[]
  members: TableSource<'group_members'>
}

function GroupCompanies({ groupId, companies, members }: GroupCompaniesProps) {
  const { lang } = useLanguage()
  const [email, setEmail] = useState('')
  const [name, setName] = useState('')

  async function invite() {
    const invited = { invited_email: email.trim().toLowerCase(), display_name: name.trim() }
    if (!isEmailAddress(email) || !invited.display_name) {
      showToast(groupOutcomeText(lang, 'mail'))
      return false
    }
    if (!(await members.insertRow({ group_id: groupId, ...invited, status: 'invited' }))) return false
    setEmail('')
    setName('')
    showToast(groupOutcomeText(lang, 'invited'), 'success')
  }

  async function remove({ id, status }: GroupMember) {
    if (status !== 'accepted') await members.deleteRow(id)
    else if (await callGroup(supabase.rpc('revoke_group_member', { p_id: id }))) await members.refresh()
  }

  return (
    <>
      {companies.length > 0 && (
        <ul className="divide-y divide-slate-100 border-slate-100 border-y">
          {companies.map(company => {
            const { id, status, display_name, invited_email } = company
            const accepted = status === 'accepted'
            return (
              <li
                key={id}
                data-testid={`grp-mem-${id}`}
                className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1 py-1.5"
              >
                <span className="flex min-w-0 grow flex-wrap gap-x-3 break-words">
                  <bdi className="font-medium text-slate-900">{display_name}</bdi>
                  <bdi dir="ltr" className="text-slate-600">
                    {invited_email}
                  </bdi>
                </span>
                <span className="flex items-center gap-3">
                  <span data-testid={`grp-mem-st-${id}`}>
                    <StatusBadge of={MEMBER_STATUSES} status={status} />
                  </span>
                  <StepButton
                    testId={accepted ? `grp-revoke-${id}` : `grp-remove-${id}`}
                    onStep={() => remove(company)}
                    look={`${secondaryBtnCls} ${compactBtnCls}`}
                  >
                    {groupText(lang, accepted ? 'revoke' : 'remove')}
                  </StepButton>
                </span>
              </li>
            )
          })}
        </ul>
      )}
      <Form
        id="grp-i"
        minor
        className="mt-3 max-w-2xl"
        recordName={null}
        onSave={invite}
        saveLabel={groupText(lang, 'invite')}
        saveTestId="grp-invite"
      >
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={groupText(lang, 'email')}>
            <input
              dir="ltr"
              inputMode="email"
              data-testid="grp-i-email"
              value={email}
              onChange={({ target }) => setEmail(target.value)}
              className={inputCls}
            />
          </FieldLabel>
          <FieldLabel label={groupText(lang, 'dname')}>
            <input
              data-testid="grp-i-name"
              value={name}
              onChange={({ target }) => setName(target.value)}
              className={inputCls}
            />
          </FieldLabel>
        </div>
      </Form>
    </>
  )
}
