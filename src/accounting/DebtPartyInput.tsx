import type { ComponentProps } from 'react'
import { SuggestInput } from '../foundation/forms/SuggestInput'
import { peopleFinder } from '../foundation/records/peopleFinder'
import { useRegister } from '../foundation/records/useRegister'
import { useLanguage } from '../foundation/text/language'
import type { DebtAccount } from './ledgerTools/openingLines'
import { ledgerToolText } from './ledgerTools/texts'

/** Whose debt an amount on one of these accounts is. */
export function DebtPartyInput({
  account,
  ...input
}: { account: `${DebtAccount}` } & Omit<ComponentProps<typeof SuggestInput>, 'suggest'>) {
  const { lang } = useLanguage()
  const ofCustomers = account === '1100'
  const customers = useRegister('customers', ofCustomers)
  const suppliers = useRegister('suppliers', !ofCustomers)
  const { suggest } = ofCustomers ? peopleFinder(customers) : peopleFinder(suppliers)
  const who = ledgerToolText(lang, ofCustomers ? 'ob_customer' : 'ob_supplier')
  return <SuggestInput aria-label={who} placeholder={who} {...input} suggest={suggest} />
}
