/*
 * Fills a new company with customers, signs in to its CRM screen and measures the page's pauses
 * while texts are typed into the customer search. The typed texts are made to fit the values that
 * the SQL generates, so a change on one side needs a look at the other.
 */
import { openView } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany, openCompanyApp } from './company/openCompany'
import { pausesAfter, typed } from './pauses'
import type { Report } from './report'

const CUSTOMERS = 50_000
/**
 * The longest VAT text is 14 of 15 digits: 300000000000000 + n begins with it for n from 49990 to
 * 49999. The spelling شركه and the lower case of cust-49 differ from what is stored.
 */
const TEXTS = {
  'part of a name': ['ش', 'شر', 'شركه', 'شركه النور 4', 'AL', 'al noor 49'],
  'a code': ['C', 'CUST', 'cust-49', 'CUST-49999'],
  'a phone': ['0', '05', '0501', '050 100 4', '+96650100'],
  'a VAT number': ['3', '300', '30000000004999'],
}

/** Finding one of many customers, as whoever answers the phone feels it. */
export default async function customers(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  const { email, owner } = await newCompany(app.backend)
  await fill(
    app.backend,
    `
    insert into customers (tenant_id, created_at, name, code, phone, email, tax_number, cr_number)
    select '${owner}', now() - n * interval '1 minute',
      (array['شركة النور', 'مؤسسة الأمل للتجارة', 'Al Noor Trading'])[1 + n % 3] || ' ' || n, 'CUST-' || n,
      (array['05', '+966 5'])[1 + n % 2] || 1000000 + n, 'info@' || n || '.example', 300000000000000 + n, 1010000000 + n
    from generate_series(1, ${CUSTOMERS}) as n;`,
  )
  const page = await app.open({ lang: 'ar' })
  await app.signIn(page, email, login.password)
  await openView(page, 'navgrp_crm', 'crm')
  await page.getByTestId('crm-mode-customers').dispatchEvent('click')
  // The full count has to show first, or the first keys would be measured while the list still
  // loads.
  await page.getByText(`/ ${CUSTOMERS}`).waitFor()

  for (const [what, texts] of Object.entries(TEXTS)) {
    report(
      `A key of ${what} among ${CUSTOMERS} customers`,
      await pausesAfter(page, typed('crm-search', texts)),
      'under 100 ms',
    )
  }
  await app.close()
}
