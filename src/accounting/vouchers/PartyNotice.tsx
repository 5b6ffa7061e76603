import { useTypedText } from '../../foundation/backend/serverPages'
import { useFigures } from '../../foundation/backend/useFigures'
import { Notice } from '../../foundation/kit/Notice'
import { useLanguage } from '../../foundation/text/language'
import { findNamed, nameKey } from '../../foundation/text/names'
import { SAR } from '../../foundation/text/numbers'
import { voucherText } from './texts'

export interface Party {
  name: string
  tax_number: string | null
}

interface PartyNoticeProps {
  kind: 'receipt' | 'payment'
  type: 'customer' | 'supplier'
  /** The register of these. */
  parties: Party[]
  name: string
  amount: number
}

/** Tells before a voucher is issued that nobody in the register has the name, or that less is owed. */
export function PartyNotice({ kind, type, parties, name, amount }: PartyNoticeProps) {
  const { lang } = useLanguage()
  const typed = (useTypedText(name) ?? '').trim()
  const known = findNamed(parties, typed)
  const collects = kind === 'receipt' && type === 'customer'
  const pays = kind === 'payment' && type === 'supplier'
  const { figures: credit } = useFigures('customer_credit', collects && known ? { p_customer: known.name } : null)
  const { figures: payables } = useFigures('payables', pays && known ? {} : null)
  if (!typed) return null

  if (!known) {
    return (
      <Notice tone="warn" role="status" testId="v-unknown" className="mb-4 sm:col-span-full">
        <bdi>{typed}</bdi> {voucherText(lang, `unknown_${type}`)}
      </Notice>
    )
  }
  const owed = collects
    ? credit?.outstanding
    : pays && payables
      ? (payables.rows.find(({ supplier }) => nameKey(supplier) === nameKey(typed))?.outstanding ?? 0)
      : undefined
  if (owed === undefined || amount <= owed) return null
  return (
    <Notice tone="warn" role="status" testId="v-over" className="mb-4 sm:col-span-full">
      {voucherText(lang, `owed_${type}`)} {SAR(owed)}. {voucherText(lang, `over_${type}`)}
    </Notice>
  )
}
