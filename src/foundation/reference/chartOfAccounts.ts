import { textOf } from '../text/numbers'

export type AccountSide = 'dr' | 'cr'

/** The accounts that every company has and none can change; the dictionaries name them "acc_" and the code. */
export const ACCOUNT_NORMAL_SIDES = {
  1000: 'dr',
  1010: 'dr',
  1050: 'dr',
  1060: 'dr',
  1100: 'dr',
  1200: 'dr',
  1500: 'dr',
  1590: 'cr',
  2000: 'cr',
  2100: 'cr',
  3000: 'cr',
  3100: 'cr',
  4000: 'cr',
  5000: 'dr',
  5100: 'dr',
  5200: 'dr',
  5300: 'dr',
} as const satisfies Record<string, AccountSide>

// Whole numbers come out of a record in their own order, which is the chart's.
export const BUILTIN_ACCOUNTS: string[] = Object.keys(ACCOUNT_NORMAL_SIDES)

export const KIND_NORMAL_SIDES = {
  asset: 'dr',
  expense: 'dr',
  liability: 'cr',
  equity: 'cr',
  revenue: 'cr',
} as const satisfies Record<string, AccountSide>

export type AccountKind = keyof typeof KIND_NORMAL_SIDES

const isAccountKind = (kind: unknown): kind is AccountKind => Object.hasOwn(KIND_NORMAL_SIDES, textOf(kind))
const isAccountCode = (code: string): boolean => /^\d{4}$/.test(code)

/** What the chart reads of a company's own account. */
export interface CustomAccount {
  id?: string
  code: string
  name_ar?: string | null
  kind?: string | null
  normal_side?: string | null
  active?: boolean | null
}

/** The fixed accounts, then the company's active ones by code. */
export function chartOfAccounts<Account extends CustomAccount>(custom: readonly Account[] = []) {
  const own = custom
    .filter(account => account.active !== false && isAccountCode(account.code))
    .sort((a, b) => Number(a.code) - Number(b.code))
  const sides: Record<string, AccountSide> = { ...ACCOUNT_NORMAL_SIDES }
  for (const { code, kind, normal_side } of own) {
    if (normal_side === 'dr' || normal_side === 'cr') sides[code] = normal_side
    else if (isAccountKind(kind)) sides[code] = KIND_NORMAL_SIDES[kind]
  }
  return {
    codes: [...BUILTIN_ACCOUNTS, ...own.map(account => account.code)],
    sides,
    names: Object.fromEntries(own.map(account => [account.code, account])),
  }
}

export type CustomAccountError = 'code' | 'builtin' | 'duplicate' | 'name' | 'kind'

export function validateCustomAccount(
  account: Pick<CustomAccount, 'id' | 'name_ar' | 'kind'> & { code?: string | null },
  existing: readonly CustomAccount[],
): CustomAccountError[] {
  const errors: CustomAccountError[] = []
  const code = textOf(account.code).trim()
  if (!isAccountCode(code)) errors.push('code')
  else if (BUILTIN_ACCOUNTS.includes(code)) errors.push('builtin')
  else if (existing.some(other => other.code === code && other.id !== account.id)) errors.push('duplicate')
  if (!textOf(account.name_ar).trim()) errors.push('name')
  if (!isAccountKind(account.kind)) errors.push('kind')
  return errors
}

const KINDS_BY_DIGIT = new Map<string, AccountKind>([
  ['1', 'asset'],
  ['2', 'liability'],
  ['3', 'equity'],
  ['4', 'revenue'],
  ['5', 'expense'],
])

/** What a code alone tells of an account, for books whose own accounts aren't known here. */
export const accountKind = (code: string): AccountKind | 'other' => KINDS_BY_DIGIT.get(code.charAt(0)) ?? 'other'

export function accountNormalSide(code: string): AccountSide {
  const kind = accountKind(code)
  // What was written off stands against the assets.
  return code === '1590' ? 'cr' : kind === 'other' ? 'dr' : KIND_NORMAL_SIDES[kind]
}
