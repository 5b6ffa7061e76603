import type { CompanySettings } from '../../foundation/backend/schema'

/** What the company's documents say of it, as the form holds it. */
export type CompanyDetails = Record<'company_name' | 'tax_number' | 'cr_number' | 'address' | 'phone' | 'logo', string>

export const companyDetails = (settings: Partial<CompanySettings>): CompanyDetails => ({
  company_name: settings.company_name ?? '',
  tax_number: settings.tax_number ?? '',
  cr_number: settings.cr_number ?? '',
  address: settings.address ?? '',
  phone: settings.phone ?? '',
  logo: settings.logo ?? '',
})
