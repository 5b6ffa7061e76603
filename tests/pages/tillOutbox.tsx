/*
 * A page with a small till for tests of sales that wait in the outbox. A test calls the two
 * functions placed on window, one to sign in and one to open the till with a company, a shift and
 * items. Each click sells one piece through the real cart, payment and checkout code. Everything
 * the checkout and the outbox report is collected in order and printed as JSON, next to the
 * outbox's summary.
 */
import { useState } from 'react'
import { createRoot } from 'react-dom/client'
import { supabase } from '../../src/foundation/backend/client'
import { ToastHost } from '../../src/foundation/kit/notices/ToastHost'
import { APP_DICTIONARY } from '../../src/foundation/text/dictionary'
import { LanguageProvider } from '../../src/foundation/text/LanguageProvider'
import { addCartLine, cartTotals, emptyCart, type SaleItem, settlePayment } from '../../src/pos/offlineOutbox/cart'
import { createCheckout } from '../../src/pos/offlineOutbox/checkout'
import { interruptedMessage } from '../../src/pos/offlineOutbox/messages'
import { RefusedSalesDialog } from '../../src/pos/offlineOutbox/review/RefusedSalesDialog'
import { SignInToUpload } from '../../src/pos/offlineOutbox/SignInToUpload'
import { sellNow } from '../../src/pos/offlineOutbox/sendSale'
import type { SyncResult } from '../../src/pos/offlineOutbox/syncOutbox'
import { useOutbox } from '../../src/pos/offlineOutbox/useOutbox'

/**
 * Plain data without functions, so a test can hand it over from outside the browser.
 */
interface Till {
  tenant: string
  shift: { id: string; number: string; cashier_name: string }
  items: SaleItem[]
}

/**
 * Created once for the page. Inside the component, each render would make a new checkout.
 */
const checkOut = createCheckout(sellNow)

/** The smallest till: sells one piece of an item at a click, and shows what waits. */
function TillOutbox({ tenant, shift, items }: Till) {
  const [told, setTold] = useState<(string | SyncResult)[]>([])
  const [isReviewing, setReviewing] = useState(false)
  // Builds on the latest list rather than on that of the render, so two reports that come in close
  // together are both kept.
  const tell = (what: string | SyncResult) => setTold(before => [...before, what])
  const outbox = useOutbox({
    tenant,
    everyMs: 500,
    onUploaded: tell,
    onInterrupted: receipts => tell(interruptedMessage(receipts, 'en')),
  })

  async function sell(item: SaleItem) {
    const cart = addCartLine(emptyCart(), item)
    const { total } = cartTotals(cart)
    // Pays the exact total in cash, so there is no change to give and nothing left owing.
    const paid = settlePayment({ total, cash: total })
    // A refused payment stops the sale before the checkout, and the test sees an error instead of
    // a silent click.
    if (!paid.ok) throw new Error(paid.error)
    const place = { shift, cashier: shift.cashier_name, customers: [], settings: null, numbering: true }
    const outcome = await checkOut({ tenant, cart, paid, place, items })
    // An outcome with a receipt is told with its number, any other by its kind alone.
    tell('receipt' in outcome ? `${outcome.kind} ${outcome.receipt.number}` : outcome.kind)
    // Makes the summary take in the sale that was just made.
    outbox.refresh()
  }

  return (
    <>
      <ToastHost />
      {items.map(item => (
        <button key={item.id} type="button" data-testid={`sell-${item.code}`} onClick={() => sell(item)} />
      ))}
      <button type="button" data-testid="review" onClick={() => setReviewing(true)} />
      {outbox.signedOut && <SignInToUpload lang="en" />}
      <output data-testid="told">{JSON.stringify(told)}</output>
      <output data-testid="summary">{JSON.stringify(outbox.summary)}</output>
      {isReviewing && (
        <RefusedSalesDialog
          tenant={tenant}
          items={items}
          isManager
          onDecided={outbox.refresh}
          onClose={() => setReviewing(false)}
        />
      )}
    </>
  )
}

/**
 * Nothing is drawn until openTill is called. Calling it again renders into the same root, so the
 * till gets the new company or items but keeps the reports it has collected.
 */
const root = createRoot(document.body)
Object.assign(window, {
  signIn: (email: string, password: string) => supabase.auth.signInWithPassword({ email, password }),
  openTill: (till: Till) =>
    root.render(
      <LanguageProvider dictionary={APP_DICTIONARY}>
        <TillOutbox {...till} />
      </LanguageProvider>,
    ),
})
