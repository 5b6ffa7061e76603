import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { useFigures } from '../../foundation/backend/useFigures'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { showToast } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { inputCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { memoIn } from '../storedWords'
import { cashBookText } from './texts'

interface UnassignedMovementsProps {
  accounts: string[]
  onAssigned: () => void
}

/** What the bank moved on no account that the company named. Choosing one links the movement to it. */
export function UnassignedMovements({ accounts, onAssigned }: UnassignedMovementsProps) {
  const { t, lang } = useLanguage()
  const { figures: movements, failed, retry } = useFigures('unassigned_movements', {})
  const [saving, setSaving] = useState('')

  async function assign(id: string, account: string) {
    setSaving(id)
    const { error } = await supabase.rpc('assign_movement', { p_id: id, p_account: account })
    if (error) tellFailure(error)
    else showToast(fillTemplate(cashBookText(lang, 'assigned'), { account: apart(account) }), 'success')
    await retry()
    onAssigned()
    setSaving('')
  }

  if (failed) return <NotLoaded id="unassigned" onRetry={retry} />
  if (!movements?.length) return <EmptyNote text={movements ? cashBookText(lang, 'all_assigned') : t('ss_loading')} />
  return (
    <ul className="divide-y divide-slate-200">
      {movements.map(({ id, date, description, amount }) => (
        <li key={id} className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
          <span className="grid min-w-40 grow">
            <bdi className="text-slate-900">{memoIn(lang, description ?? '', 'cashbox')}</bdi>
            <span className="text-slate-500 text-xs">
              <bdi>{date}</bdi>
            </span>
          </span>
          <strong className="font-semibold">{SAR(amount)}</strong>
          <select
            aria-label={t('bank_account_label')}
            data-testid={`assign-${id}`}
            disabled={saving !== ''}
            value=""
            onChange={({ target }) => id && assign(id, target.value)}
            className={`${inputCls} w-44!`}
          >
            <option value="">{t('bank_account_label')}…</option>
            {accounts.map(name => (
              <option key={name}>{name}</option>
            ))}
          </select>
        </li>
      ))}
    </ul>
  )
}
