import { createContext, useContext } from 'react'
import type { Company, CompanyMember } from '../../foundation/backend/schema'
import { codeOrder } from '../../foundation/text/order'

const COMPANY_CONTEXT_STATUS = [
  'INERT', // nobody is signed in, or the provider is switched off
  'LOADING',
  'NO_COMPANY',
  'READY',
  'NEEDS_SELECTION', // several companies, and none chosen
  'ERROR',
] as const

export interface EligibleCompany {
  id: string
  code: string
  /** What the company calls itself, or as much of its identity as is known. */
  name: string
  legalName: string
  tradeName: string
  isCompanyAdmin: boolean
}

export interface CompanyChoice {
  status: (typeof COMPANY_CONTEXT_STATUS)[number]
  companies: EligibleCompany[]
  selectedCompanyId: string | null
  error: 'company_context_query_failed' | null
}

export interface CompanyContextValue extends CompanyChoice {
  selectedCompany: EligibleCompany | null
  /** False when the company isn't among the eligible ones. */
  select: (id: string) => boolean
  refresh: () => void
}

export const NOTHING_CHOSEN: CompanyChoice = { status: 'INERT', companies: [], selectedCompanyId: null, error: null }

export const CompanyContext = createContext<CompanyContextValue>({
  ...NOTHING_CHOSEN,
  selectedCompany: null,
  select: () => false,
  refresh: () => {},
})

export const useCompanyContext = (): CompanyContextValue => useContext(CompanyContext)

/** Ids that come from storage, rows or a page are used only when they look like one. */
export const isId = (id: string | null | undefined): id is string => /^[A-Za-z0-9-]{1,64}$/.test(id ?? '')

type CompanyRow = Pick<Company, 'id' | 'code' | 'legal_name' | 'trade_name' | 'status'>
type MembershipRow = Pick<CompanyMember, 'company_id' | 'user_id' | 'status' | 'is_company_admin'>

/** The active companies of which the user is an active member, by code. */
export function eligibleCompanies(
  userId: string,
  companies: CompanyRow[],
  memberships: MembershipRow[],
): EligibleCompany[] {
  const adminOf = new Map(
    memberships
      .filter(member => member.user_id === userId && member.status === 'active')
      .map(member => [member.company_id, member.is_company_admin === true]),
  )
  return companies
    .filter(({ id, status }) => status === 'active' && isId(id) && adminOf.has(id))
    .map(({ id, code, legal_name, trade_name }) => ({
      id,
      code: code ?? '',
      name: trade_name?.trim() || legal_name?.trim() || code?.trim() || id,
      legalName: legal_name ?? '',
      tradeName: trade_name ?? '',
      isCompanyAdmin: adminOf.get(id) === true,
    }))
    .sort((a, b) => codeOrder(a.code, b.code) || codeOrder(a.id, b.id))
}

/** What is selected among the companies: the only one, else what was chosen before while that is still possible. */
export function chooseCompany(
  companies: EligibleCompany[],
  current: string | null,
  stored: string | null,
): CompanyChoice {
  const offered = (id: string | null) => companies.some(company => company.id === id)
  const chosen = companies.length === 1 ? companies[0].id : offered(current) ? current : offered(stored) ? stored : null
  const status = chosen ? 'READY' : companies.length > 0 ? 'NEEDS_SELECTION' : 'NO_COMPANY'
  return { status, companies, selectedCompanyId: chosen, error: null }
}
