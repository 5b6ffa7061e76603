/*
 * Shows which account code each money role is posted to and lets a permitted user change the code
 * in place. The rows come from the parent and aren't copied into state; what is kept here is the
 * edit in progress. A save goes through the parent's take, and the changed code comes back as new
 * accounts props.
 */
import { useState } from 'react'
import type { TakeStep } from '../../foundation/backend/lostAnswers'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { useStep } from '../../foundation/forms/useStep'
import { Badge } from '../../foundation/kit/Badge'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { toLatinDigits } from '../../foundation/text/numbers'
import { callEcomRpc } from '../callEcomRpc'
import type { EcomAccountStatus } from '../jsonColumns'
import { ECOM_ACCOUNT_ROLES } from '../statuses'
import { useFinanceText } from './texts'

type Role = EcomAccountStatus['role']
/**
 * Object.keys is typed as string[], hence the cast. The order of ECOM_ACCOUNT_ROLES becomes the
 * order of the rows.
 */
const ROLES = Object.keys(ECOM_ACCOUNT_ROLES) as Role[]

/** All modules have these where they are. */
const FIXED: readonly Role[] = ['bank', 'vat', 'receivable']

interface AccountMappingProps {
  /**
   * One entry per role is expected; if a role came twice, the first would be shown.
   */
  accounts: EcomAccountStatus[]
  /**
   * Without it the rows are read-only and a note says why. Roles in FIXED have no change button
   * even with it.
   */
  canAccounts: boolean
  take: TakeStep
}

/** On which accounts the money of the stores is posted. */
export function AccountMapping({ accounts, canAccounts, take }: AccountMappingProps) {
  const { lang } = useLanguage()
  const text = useFinanceText()
  // Undefined while nothing is edited. The role is kept with the draft, so one row at most is a
  // form, and pressing "Change" on another row drops the unsaved code.
  const [edited, setEdited] = useState<{ role: Role; code: string }>()
  // A busy state of this component's own, which disables the save button while a change is under
  // way.
  const { busy, take: takeAlone } = useStep()

  async function save(change: { role: Role; code: string }) {
    // The request is handed to the parent's take first, and that result to takeAlone, so the
    // parent can follow the change and the button can wait for it.
    const saved = take(callEcomRpc('ecom_set_account', { p_role: change.role, p_code: change.code }))
    // The form closes on success alone; otherwise it stays open with the typed code, ready for
    // another attempt.
    if (await takeAlone(saved)) setEdited(undefined)
  }

  // A role without an account yields an empty array, which flatMap drops. With accounts for vat
  // and bank only, two rows come out, in the order of ROLES and not of the accounts.
  const listed = ROLES.flatMap(role => accounts.find(account => account.role === role) ?? [])
  return (
    <DashCard testId="ecf-mapping" title={text('mapping')}>
      <p className="mb-2 text-slate-600 text-xs leading-5">
        {text('mapping_note')} {!canAccounts && text('accounts_only')}
      </p>
      <ul className="divide-y divide-slate-200 text-sm">
        {listed.map(({ role, code, ok }) => (
          <AboutRecord key={role}>
            <li className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1 py-1.5">
              <span className="min-w-0 grow">
                <RecordName>{ECOM_ACCOUNT_ROLES[role][lang]}</RecordName>
              </span>
              {edited?.role === role ? (
                <form
                  className="flex items-center gap-2"
                  onSubmit={event => {
                    // Otherwise the browser would submit the form itself and reload the page.
                    event.preventDefault()
                    // Typed text has been through onChange, which turns digits into Latin ones,
                    // drops the rest and cuts at four: "12a345" becomes "1234".
                    save(edited)
                  }}
                >
                  <input
                    // biome-ignore lint/a11y/noAutofocus: whoever pressed "Change" wants to type
                    autoFocus
                    dir="ltr"
                    inputMode="numeric"
                    maxLength={4}
                    aria-label={text('code')}
                    data-testid="ecf-account-code"
                    value={edited.code}
                    onChange={({ target }) =>
                      setEdited({ role, code: toLatinDigits(target.value).replace(/\D/g, '').slice(0, 4) })
                    }
                    className={`${inputCls} w-20!`}
                  />
                  <button
                    type="submit"
                    data-testid="ecf-account-save"
                    disabled={busy}
                    className={`${secondaryBtnCls} ${compactBtnCls}`}
                  >
                    {text('save_account')}
                  </button>
                </form>
              ) : (
                <>
                  <bdi dir="ltr" data-testid={`ecf-account-${role}`} className="font-medium">
                    {code}
                  </bdi>
                  <Badge tone={ok ? 'good' : 'risk'} text={text(ok ? 'exists' : 'not_in_chart')} />
                  {canAccounts && !FIXED.includes(role) && (
                    <RecordButton testId={`ecf-change-${role}`} onClick={() => setEdited({ role, code })}>
                      {text('change')}
                    </RecordButton>
                  )}
                </>
              )}
            </li>
          </AboutRecord>
        ))}
      </ul>
    </DashCard>
  )
}
