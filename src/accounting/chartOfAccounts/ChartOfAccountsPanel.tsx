import { useState } from 'react'
import type { ChartAccount } from '../../foundation/backend/schema'
import { listState, type TableSource } from '../../foundation/backend/useTenantTable'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { showToast } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import {
  ACCOUNT_NORMAL_SIDES,
  type AccountKind,
  type AccountSide,
  BUILTIN_ACCOUNTS,
  KIND_NORMAL_SIDES,
  validateCustomAccount,
} from '../../foundation/reference/chartOfAccounts'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { toLatinDigits } from '../../foundation/text/numbers'
import { accountErrorText, chartText } from './texts'
import { accountNameIn, useChartAccounts } from './useChartOfAccountsSource'

interface ChartOfAccountsPanelProps {
  canEdit?: boolean
  /** The names of the built-in accounts, where they aren't the usual ones. */
  accName?: (code: string) => string
}

const SIDES: Record<string, AccountSide> = ACCOUNT_NORMAL_SIDES

/** The accounts that entries are posted to: those that every company has, and the company's own. */
export function ChartOfAccountsPanel({ canEdit = true, accName }: ChartOfAccountsPanelProps) {
  const { lang, tryText } = useLanguage()
  const accounts = useChartAccounts()
  const [added, setAdded] = useState(0)
  const [changing, setChanging] = useState('')
  const { exists } = accounts
  const { loading, onRetry } = listState(accounts)
  const nameOf = accName ?? (code => tryText(`acc_${code}`))
  const rows = accounts.rows.toSorted((a, b) => Number(a.code) - Number(b.code))

  async function toggle(account: ChartAccount, active: boolean) {
    setChanging(account.id)
    if (await accounts.updateRow(account.id, { active })) {
      const name = apart(`${account.code} ${accountNameIn(lang, account)}`)
      showToast(`${name}: ${chartText(lang, active ? 'on' : 'off')}`, 'success')
    }
    setChanging('')
  }

  return (
    <DashCard title={chartText(lang, 'title')} testId="coa-panel">
      <h3 className="mb-2 text-sm font-medium text-slate-600">{chartText(lang, 'base')}</h3>
      <ul className="mb-6 flex flex-wrap gap-2 text-sm">
        {BUILTIN_ACCOUNTS.map(code => (
          <li key={code} className="rounded-lg bg-slate-100 px-2.5 py-1 text-slate-800">
            <b className="font-semibold">{code}</b> {nameOf(code)}
            <span className="text-slate-600"> · {chartText(lang, SIDES[code])}</span>
          </li>
        ))}
      </ul>

      <h3 className="mb-2 text-sm font-medium text-slate-600">{chartText(lang, 'custom')}</h3>
      {onRetry && !loading && rows.length === 0 ? (
        <NotLoaded id="coa" onRetry={onRetry} />
      ) : rows.length === 0 ? (
        <div data-testid="coa-empty">
          <EmptyNote text={loading && exists !== false ? '…' : chartText(lang, 'none')} />
        </div>
      ) : (
        <ul className="divide-y divide-slate-100 border-y border-slate-100 text-sm">
          {rows.map(account => {
            const active = account.active !== false
            const state = chartText(lang, active ? 'on' : 'off')
            return (
              <li
                key={account.id}
                data-testid={`coa-row-${account.code}`}
                className="flex min-h-11 flex-wrap items-center gap-x-3 py-1.5"
              >
                <span className={`min-w-0 grow ${active ? 'text-slate-900' : 'text-slate-500'}`}>
                  <b className="font-semibold">{account.code}</b> <bdi>{accountNameIn(lang, account)}</bdi>
                  <span className="text-slate-600">
                    {' · '}
                    {chartText(lang, account.kind)} ·{' '}
                    {chartText(lang, account.normal_side ?? KIND_NORMAL_SIDES[account.kind])}
                  </span>
                </span>
                {canEdit ? (
                  <StepButton
                    role="switch"
                    aria-checked={active}
                    aria-label={`${account.code} ${chartText(lang, 'on')}`}
                    testId={`coa-toggle-${account.code}`}
                    disabled={changing !== ''}
                    onStep={() => toggle(account, !active)}
                    look={`${secondaryBtnCls} ${compactBtnCls}`}
                  >
                    {state}
                  </StepButton>
                ) : (
                  <Badge tone={active ? 'good' : 'none'} text={state} />
                )}
              </li>
            )
          })}
        </ul>
      )}

      {canEdit && exists !== false && (
        // Each account that was added leaves an untouched form for the next one.
        <NewAccountForm
          key={added}
          another={added > 0}
          accounts={accounts}
          onAdded={() => setAdded(count => count + 1)}
        />
      )}
      <p className="mt-4 text-xs leading-5 text-slate-600">{chartText(lang, 'hint')}</p>
    </DashCard>
  )
}

const KINDS: AccountKind[] = ['asset', 'expense', 'liability', 'equity', 'revenue']

interface NewAccountFormProps {
  accounts: Pick<TableSource<'chart_accounts'>, 'rows' | 'insertRow'>
  /** One was added just now, and the next can be typed at once. */
  another: boolean
  onAdded: () => void
}

function NewAccountForm({ accounts, another, onAdded }: NewAccountFormProps) {
  const { lang } = useLanguage()
  const [code, setCode] = useState('')
  const [name_ar, setNameAr] = useState('')
  const [name_en, setNameEn] = useState('')
  const [kind, setKind] = useState<AccountKind>('expense')
  const errors = validateCustomAccount({ code, name_ar, kind }, accounts.rows)
  const codeError = code.length === 4 && errors.find(error => error === 'builtin' || error === 'duplicate')

  async function save() {
    const saved = await accounts.insertRow({
      code,
      kind,
      name_ar: name_ar.trim(),
      name_en: name_en.trim() || null,
      normal_side: KIND_NORMAL_SIDES[kind],
      active: true,
    })
    if (saved) onAdded()
    return saved
  }

  return (
    <Form
      id="coa"
      className="mt-6"
      onSave={save}
      recordName={`${code} ${name_ar}`}
      check={() => errors[0] && accountErrorText(lang, errors[0])}
      saveLabel={chartText(lang, 'add')}
      saveTestId="coa-add"
      minor
    >
      <div className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-[9rem_1fr_1fr_11rem]">
        <FieldLabel label={chartText(lang, 'code')} error={codeError && accountErrorText(lang, codeError)}>
          <input
            // biome-ignore lint/a11y/noAutofocus: the field that had the focus went with the account that was added
            autoFocus={another}
            data-testid="coa-f-code"
            dir="ltr"
            inputMode="numeric"
            required
            pattern="\d{4}"
            title={accountErrorText(lang, 'code')}
            value={code}
            onChange={({ target }) => setCode(toLatinDigits(target.value).replace(/\D/g, '').slice(0, 4))}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={chartText(lang, 'name_ar')}>
          <input
            data-testid="coa-f-name_ar"
            required
            value={name_ar}
            onChange={({ target }) => setNameAr(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={chartText(lang, 'name_en')}>
          <input
            data-testid="coa-f-name_en"
            dir="ltr"
            value={name_en}
            onChange={({ target }) => setNameEn(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={chartText(lang, 'kind')}>
          <select
            data-testid="coa-f-kind"
            value={kind}
            onChange={({ target }) => setKind(KINDS.find(one => one === target.value) ?? kind)}
            className={inputCls}
          >
            {KINDS.map(one => (
              <option key={one} value={one}>
                {chartText(lang, one)}
              </option>
            ))}
          </select>
        </FieldLabel>
      </div>
    </Form>
  )
}
