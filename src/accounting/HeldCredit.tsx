import { useEffect, useState } from 'react'
import { useTypedText } from '../foundation/backend/serverPages'
import { useFigures } from '../foundation/backend/useFigures'
import { type People, useKnown } from '../foundation/records/peopleFinder'
import type { PaymentMethod } from '../foundation/tax/paymentMethods'
import { useLanguage } from '../foundation/text/language'
import { SAR } from '../foundation/text/numbers'
import { voucherText } from './vouchers/texts'

// Of the account only what it comes to, with none of its lines.
const NOW = { p_from: '9999-12-31' }

/**
 * What is owed by a customer, or to a supplier; below 0 they paid ahead, or were paid. Null until it is known, 0 where nobody can
 * tell.
 */
export function useAccountBalance(type: 'customer' | 'supplier', account: string | null): number | null {
  const customer = useFigures(
    'customer_statement',
    account && type === 'customer' ? { p_customer: account, ...NOW } : null,
  )
  const supplier = useFigures(
    'supplier_statement',
    account && type === 'supplier' ? { p_supplier: account, ...NOW } : null,
  )
  const isUnknown = customer.failed || supplier.failed
  return (customer.figures ?? supplier.figures)?.closing ?? (isUnknown ? 0 : null)
}

/** The account of whom a document names, by id or name. Null while nobody is named, or is still being typed. */
export function useNamedAccount(parties: People<{ id: string; name: string }>, id: string, name: string) {
  const typed = (useTypedText(name) ?? '').trim()
  const known = useKnown(parties, id || typed)
  return typed && known !== undefined ? (known?.id ?? typed) : null
}

interface HeldCreditProps {
  type: 'customer' | 'supplier'
  parties: People<{ id: string; name: string }>
  /** Whom the document names. */
  id: string
  name: string
  method: PaymentMethod
  /** Somebody chose the method. */
  chosen: boolean
  onPropose: (method: PaymentMethod) => void
}

/** What was paid ahead pays the next document, which stands on credit then: it is told, and proposed until a method is chosen. */
export function HeldCredit({ type, parties, id, name, method, chosen, onPropose }: HeldCreditProps) {
  const { lang } = useLanguage()
  const balance = useAccountBalance(type, useNamedAccount(parties, id, name))
  const held = Math.max(0, -(balance ?? 0))

  const [usual] = useState(method)
  const proposed = held > 0 ? 'credit' : usual
  useEffect(() => {
    if (!chosen && method !== proposed) onPropose(proposed)
  }, [chosen, method, proposed, onPropose])

  if (held === 0) return null
  return (
    <p data-testid="held-credit" className="mb-4 self-center text-sm text-slate-700">
      {voucherText(lang, `held_${type}`)} {SAR(held)}.
    </p>
  )
}
