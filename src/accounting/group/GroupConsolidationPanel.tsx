import { Network } from 'lucide-react'
import { useId, useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState, type TableSource } from '../../foundation/backend/useTenantTable'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Badge } from '../../foundation/kit/Badge'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { GroupInvitations } from './GroupInvitations'
import { GroupManagement } from './GroupManagement'
import { groupText } from './texts'

/** Companies with books of their own, read together: who takes part, and what they come to as one. */
export function GroupConsolidationPanel({ canManage = false }: { canManage?: boolean }) {
  const { lang } = useLanguage()
  const groups = useOptionalTenantTable('company_groups')
  const { figures, retry } = useFigures('my_group_invitations', {})
  const [open, setOpen] = useState(false)
  const content = useId()

  if (groups.exists === null) return null
  if (!groups.exists) {
    return (
      <Notice tone="warn" testId="grp-nosql">
        {fillTemplate(groupText(lang, 'nosql'), { f: ltr('20261015600000_group_consolidation.sql') })}
      </Notice>
    )
  }
  const invitations = figures ?? []
  const waiting = invitations.filter(({ status }) => status === 'invited').length
  return (
    <section data-testid="grp-panel" className={`${cardCls} min-w-0`}>
      <h2>
        <button
          type="button"
          data-testid="grp-toggle"
          aria-expanded={open}
          aria-controls={content}
          onClick={() => setOpen(!open)}
          className="flex min-h-12 w-full cursor-pointer items-center gap-2.5 rounded-xl px-4 py-3 text-start font-semibold text-slate-900 hover:bg-slate-50"
        >
          <Network aria-hidden className="size-4 shrink-0 text-slate-500" />
          <span className="min-w-0 grow">{groupText(lang, 'title')}</span>
          {waiting > 0 && (
            <span data-testid="grp-badge">
              <Badge tone="warn" text={String(waiting)} />
            </span>
          )}
          <span aria-hidden className="w-4 text-center text-lg leading-none text-slate-500">
            {open ? '−' : '+'}
          </span>
        </button>
      </h2>
      {open && (
        <div id={content} className="grid grid-cols-1 gap-6 px-4 pt-2 pb-4 text-sm leading-6">
          <p className="max-w-prose text-slate-600">{groupText(lang, 'sub')}</p>
          {invitations.length > 0 && (
            <GroupInvitations invitations={invitations} canManage={canManage} onAnswered={retry} />
          )}
          {canManage && <OwnGroup groups={groups} />}
        </div>
      )}
    </section>
  )
}

/** The company's group, or the way to one. */
function OwnGroup({ groups }: { groups: TableSource<'company_groups'> }) {
  const { lang } = useLanguage()
  const [name, setName] = useState('')
  const { loading, onRetry } = listState(groups)
  const group = groups.rows.at(0)

  if (group) return <GroupManagement group={group} />
  if (loading) return '…'
  // A failed save leaves the form as it is.
  if (onRetry && !name) return <NotLoaded id="grp" onRetry={onRetry} />
  return (
    <Form
      id="grp-new"
      minor
      className="max-w-md"
      recordName={name}
      onSave={() => groups.insertRow({ name: name.trim() })}
      saveLabel={groupText(lang, 'create')}
      saveTestId="grp-create"
    >
      <FieldLabel label={groupText(lang, 'gname')}>
        <input
          required
          data-testid="grp-name"
          value={name}
          onChange={({ target }) => setName(target.value)}
          className={inputCls}
        />
      </FieldLabel>
    </Form>
  )
}
