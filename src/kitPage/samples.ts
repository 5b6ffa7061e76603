/*
 * Makes the sample records for the kit page. Invoices are worked out from their index and a fixed
 * day, without chance or the clock, so a longer list begins with the same invoices as a shorter
 * one.
 */
import { addDays } from '../foundation/text/dates'

export interface SampleInvoice {
  id: string
  number: string
  customer: string
  city?: string
  date: string
  status: 'paid' | 'open' | 'late'
  total: number
  balance: number
  seller_id?: string | null
  items?: object[] | null
  notes?: string | null
}

const CUSTOMERS = [
  ['شركة الأفق للمقاولات', 'الرياض'],
  ['ACME Trading (KSA) Ltd.', 'جدة'],
  ['مؤسسة نور الصباح لتجارة المواد الغذائية والمشروبات والتغليف بالجملة والتجزئة المحدودة', 'الدمام'],
  ['مطعم بيت الشام', undefined],
  ['Al-Rawabi & Sons — فرع الخبر', 'الخبر'],
  ['صيدلية الدواء 24/7', 'مكة المكرمة'],
] as const

export const sampleEmployees = [
  { id: '1', name: 'سارة الحربي', also: 'Sara Al-Harbi', company_name: 'محاسبة', code: 'EMP-001' },
  { id: '2', name: 'Omar Khan', company_name: 'Driver', code: 'EMP-002' },
].map(person => ({ ...person, phone: null, tax_number: null }))

const STATUSES = ['paid', 'open', 'late'] as const

/** The same invoices at every call, of all kinds of customers. */
export const sampleInvoices = (count: number): SampleInvoice[] =>
  Array.from({ length: count }, (_, at) => {
    const [customer, city] = CUSTOMERS[at % CUSTOMERS.length]
    // Runs paid, late, open. As six customers repeat in step with three statuses, a customer has
    // the same status throughout.
    const status = STATUSES[(at * 2) % 3]
    // Spreads totals from 115.5 to 48,114.5: index 7 gives 55,433, less 48,000, plus 115.5, so
    // 7,548.5.
    const total = ((at * 7919) % 48_000) + 115.5
    return {
      id: `inv-${at + 1}`,
      number: `INV-2026-${String(at + 1).padStart(5, '0')}`,
      customer,
      city,
      date: addDays(-(at % 90), new Date('2026-10-15T09:00:00Z')),
      status,
      total,
      balance: status === 'paid' ? 0 : total,
    }
  })

export const sampleMonths = (values: number[]) =>
  values.map((value, at) => ({ key: `2026-${String(at + 1).padStart(2, '0')}`, value }))
