import { useTypedText } from '../../foundation/backend/serverPages'
import { useFigures } from '../../foundation/backend/useFigures'
import { Notice } from '../../foundation/kit/Notice'
import { type People, useKnown } from '../../foundation/records/peopleFinder'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { voucherText } from './texts'

export interface Party {
  id: string
  name: string
  tax_number?: string | null
}

interface PartyNoticeProps {
  kind: 'receipt' | 'payment'
  type: 'customer' | 'supplier' | 'employee'
  /** The register of these. */
  parties: People<Party>
  id: string
  name: string
  amount: number
}

// Of the account only what it comes to, with none of its lines.
const NOW = { p_from: '9999-12-31' }

/** Tells before a voucher is issued that nobody in the register has the name, or that less is owed. */
export function PartyNotice({ kind, type, parties, id, name, amount }: PartyNoticeProps) {
  const { lang } = useLanguage()
  const typed = (useTypedText(name) ?? '').trim()
  const known = useKnown(parties, id || typed)
  const customer = useFigures(
    'customer_statement',
    known && type === 'customer' ? { p_customer: known.id, ...NOW } : null,
  )
  const supplier = useFigures(
    'supplier_statement',
    known && type === 'supplier' ? { p_supplier: known.id, ...NOW } : null,
  )
  const account = customer.figures ?? supplier.figures
  if (!typed || known === undefined) return null

  if (!known) {
    return (
      <Notice tone="warn" role="status" testId="v-unknown" className="mb-4 sm:col-span-full">
        <bdi>{typed}</bdi> {voucherText(lang, `unknown_${type}`)}
      </Notice>
    )
  }
  if (!account || type === 'employee') return null
  // Customers pay what they owe, and suppliers get what they are owed; else it is money that goes back.
  const settles = (kind === 'receipt') === (type === 'customer')
  const owed = Math.max(0, settles ? account.closing : -account.closing)
  if (amount <= owed) return null
  return (
    <Notice tone="warn" role="status" testId="v-over" className="mb-4 sm:col-span-full">
      {voucherText(lang, `${settles ? 'owed' : 'held'}_${type}`)} {SAR(owed)}.{' '}
      {voucherText(lang, `${settles ? 'over' : 'beyond'}_${type}`)}
    </Notice>
  )
}
