import type { Customer } from '../backend/schema'
import { vatDigits } from '../tax/taxDataIssues'
import { textOf } from '../text/numbers'

/** What a tax document says of its buyer beside the name. */
export interface BuyerDetails {
  customer_code: string
  customer_tax_number: string
  customer_address: string
}

type Known = Partial<Pick<Customer, 'code' | 'tax_number' | 'address' | 'national_address'>>

/** These as the register knows them. The server fills in the same where a document doesn't say them (app.describe_buyer). */
export const buyerDetails = (customer: Known | null | undefined): BuyerDetails => ({
  customer_code: textOf(customer?.code),
  customer_tax_number: vatDigits(customer?.tax_number),
  customer_address: customer?.national_address || customer?.address || '',
})
