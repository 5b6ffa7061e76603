import { useState } from 'react'
import { VoucherDialog } from '../../accounting/vouchers/VoucherDialog'
import { rightsOf } from '../../foundation/access/permissions'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { Notice } from '../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { useWorkspace } from '../../foundation/workspace'
import type { SalaryStep } from './jsonColumns'
import { bankByKey, bankOfSalaryIban } from './salaryTransfer'
import { transferText } from './texts'

/** Says what is left to book of a month's transfers, and has the voucher ready for whoever issues them. */
export function SalarySteps({ month }: { month: string }) {
  const { t, lang } = useLanguage()
  const rights = rightsOf(useWorkspace())
  const { rows: accounts } = useSharedTable('bank_accounts')
  const [issuing, setIssuing] = useState<SalaryStep>()
  const { figures, retry } = useFigures('salary_steps', { p_month: month })
  // One after the other, above the list.
  const step = figures?.[0]
  const issues = rights.includes('treasury_bank') || rights.includes('journal')

  const accountOf = ({ bank_key }: SalaryStep) =>
    accounts.find(({ iban }) => bankOfSalaryIban(iban)?.key === bank_key) ??
    (accounts.length === 1 ? accounts[0] : undefined)
  return (
    <>
      {step && (
        <Notice
          tone="warn"
          testId={`salary-step-${step.kind}`}
          // A phone has no room for it above the list.
          className="max-sm:order-last"
          action={
            issues && (
              <button
                type="button"
                data-testid="salary-step-issue"
                onClick={() => setIssuing(step)}
                className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
              >
                {transferText(lang, `issue_${step.kind}`)}
              </button>
            )
          }
        >
          {fillTemplate(transferText(lang, `left_${step.kind}`), {
            amount: SAR(step.amount),
            date: ltr(step.date),
            bank: bankByKey(step.bank_key)?.[lang] ?? '',
          })}{' '}
          {!issues && transferText(lang, 'by_accounting')}
        </Notice>
      )}
      {issuing && (
        <VoucherDialog
          kind={issuing.kind}
          given={{
            // In both languages: whoever reads it later may not know this one.
            party_type: 'other',
            party_name: 'الموظفون / Employees',
            purpose: `رواتب / Salaries ${issuing.month}`,
            amount: String(issuing.amount),
            date: issuing.date,
            ref: issuing.bank_ref,
            method: 'bank',
            terminal: accountOf(issuing)?.bank_name ?? '',
            category: t('cat_salaries_wages'),
          }}
          onIssued={retry}
          onClose={() => setIssuing(undefined)}
        />
      )}
    </>
  )
}
