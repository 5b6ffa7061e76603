import { useMemo } from 'react'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { BUILTIN_ACCOUNTS, chartOfAccounts } from '../../foundation/reference/chartOfAccounts'
import { type Lang, useLanguage } from '../../foundation/text/language'

interface AccountNames {
  name_ar: string
  name_en?: string | null
}

export const accountNameIn = (lang: Lang, { name_ar, name_en }: AccountNames): string =>
  (lang === 'en' && name_en) || name_ar

/** The company's own accounts, by their code. */
export const useChartAccounts = () => useOptionalTenantTable('chart_accounts', { orderBy: 'code', ascending: true })

/** The accounts that a new entry may use, and what every account is called. */
export function useChartOfAccountsSource() {
  const { lang, tryText } = useLanguage()
  const { rows } = useChartAccounts()
  return useMemo(() => {
    // Old entries still name accounts that are no longer in use.
    const own = new Map(rows.map(account => [account.code, account]))
    return {
      codes: chartOfAccounts(rows).codes,
      nameOf(code: string): string {
        const account = own.get(code)
        if (account) return accountNameIn(lang, account)
        return BUILTIN_ACCOUNTS.includes(code) ? tryText(`acc_${code}`) : code
      },
    }
  }, [rows, lang, tryText])
}
