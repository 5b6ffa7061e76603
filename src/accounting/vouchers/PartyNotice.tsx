import { useTypedText } from '../../foundation/backend/serverPages'
import { Notice } from '../../foundation/kit/notices/Notice'
import { type People, useKnown } from '../../foundation/records/peopleFinder'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { useAccountBalance } from '../HeldCredit'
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

/** Tells before a voucher is issued that nobody in the register has the name, or that less is owed. */
export function PartyNotice({ kind, type, parties, id, name, amount }: PartyNoticeProps) {
  const { lang } = useLanguage()
  const typed = (useTypedText(name) ?? '').trim()
  const known = useKnown(parties, id || typed)
  const balance = useAccountBalance(
    type === 'employee' ? 'customer' : type,
    type !== 'employee' && known ? known.id : null,
  )
  if (!typed || known === undefined) return null
  // Whoever pays the vendor of an expense looks for his debt here.
  const apart = kind === 'payment' && type === 'supplier' && ` ${voucherText(lang, 'expenses_apart')}`

  if (!known) {
    return (
      <Notice tone="warn" role="status" testId="v-unknown" className="mb-4 sm:col-span-full">
        <bdi>{typed}</bdi> {voucherText(lang, `unknown_${type}`)}
        {apart}
      </Notice>
    )
  }
  if (balance === null || type === 'employee') return null
  // Customers pay what they owe, and suppliers get what they are owed; else it is money that goes back.
  const settles = (kind === 'receipt') === (type === 'customer')
  const owed = Math.max(0, settles ? balance : -balance)
  if (amount <= owed) return null
  return (
    <Notice tone="warn" role="status" testId="v-over" className="mb-4 sm:col-span-full">
      {voucherText(lang, `${settles ? 'owed' : 'held'}_${type}`)} {SAR(owed)}.{' '}
      {voucherText(lang, `${settles ? 'over' : 'beyond'}_${type}`)}
      {apart}
    </Notice>
  )
}
