import { failureText } from '../../foundation/forms/refusalTexts'
import { failureReason } from '../../foundation/forms/saveMessages'
import type { ToastKind } from '../../foundation/kit/notices/toasts'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { joinNames } from '../../foundation/text/joinNames'
import type { Lang } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import type { CheckoutOutcome } from './checkout'
import type { ReceiptModel } from './receipt'
import { type CheckoutError, isSignedOut, refusalOf, type SyncResult } from './syncOutbox'
import { CHECKOUT_REFUSALS, checkoutText } from './texts'

export interface TillMessage {
  text: string
  kind: ToastKind
}

/** Why the server refuses a sale, in the user's words. */
export function refusalMessage(code: string, lang: Lang): string {
  const isKnown = (known: string): known is Parameters<typeof CHECKOUT_REFUSALS>[1] =>
    Object.hasOwn(CHECKOUT_REFUSALS.table, known)
  return isKnown(code) ? CHECKOUT_REFUSALS(lang, code) : fillTemplate(checkoutText(lang, 'rejected'), { code })
}

/** Why a sale that was sent again isn't in the books. */
export function checkoutFailure(error: CheckoutError, lang: Lang): string {
  const code = refusalOf(error)
  if (code) return refusalMessage(code, lang)
  return isSignedOut(error) ? failureText(lang, 'signed_out') : failureReason(error, lang)
}

/** What the cashier is told of a sale, if anything. */
export function outcomeMessage(outcome: CheckoutOutcome, lang: Lang): TillMessage | null {
  const say = (kind: ToastKind, key: Parameters<typeof checkoutText>[1], values?: Record<string, string>) => ({
    kind,
    text: fillTemplate(checkoutText(lang, key), values),
  })
  switch (outcome.kind) {
    case 'booked': {
      const { warnings } = outcome.booked
      const texts = warnings.map(({ kind, code }) =>
        fillTemplate(checkoutText(lang, kind === 'negative_stock' ? kind : 'lots_short'), { code: ltr(code) }),
      )
      const number = ltr(outcome.receipt.number)
      return texts.length > 0 ? say('info', 'warnings', { number, list: joinNames(texts, lang) }) : null
    }
    case 'kept':
      return say('info', 'kept', { number: ltr(outcome.receipt.number) })
    case 'refused':
      return { kind: 'error', text: refusalMessage(outcome.code, lang) }
    case 'short':
      return say('error', 'short', { list: joinNames(outcome.codes.map(ltr), lang) })
    case 'missing':
      return null
    default:
      return say('error', outcome.kind)
  }
}

/**
 * What came of an upload; of one that the user `asked` for also why something stays. That nobody is signed in is no message:
 * it stays true until somebody is.
 */
export function uploadMessages(result: SyncResult, lang: Lang, asked = false): TillMessage[] {
  const { done, refused, attention, waitingFor } = result
  const messages: TillMessage[] = []
  const say = (kind: ToastKind, key: Parameters<typeof checkoutText>[1], values: Record<string, string | number>) =>
    messages.push({ kind, text: fillCounts(checkoutText(lang, key), values) })
  if (done.length > 0) say('success', 'uploaded', { count: done.length })
  if (refused > 0 || (asked && attention > 0)) say('error', 'refused', { count: attention })
  if (asked && waitingFor.length > 0) say('info', 'for_others', { names: joinNames(waitingFor.map(apart), lang) })
  return messages
}

/** That sales were cut off, whose customers have yet to get these receipts. */
export const interruptedMessage = (receipts: ReceiptModel[], lang: Lang): string =>
  fillTemplate(checkoutText(lang, 'interrupted'), {
    list: joinNames(
      receipts.map(({ number }) => ltr(number)),
      lang,
    ),
  })
