import { failureReason, messageOf } from '../foundation/forms/saveMessages'
import { TRADE_TEXTS } from '../foundation/text/dictionaries/trade'
import { type Lang, storedLang } from '../foundation/text/language'
import { moduleTexts } from '../foundation/text/moduleTexts'

/** The migration that makes counts, inspections and returns. */
export const SQL_INVENTORY_RETURNS = '20261014200000_inventory_returns.sql'

/** Why counts, inspections and returns are refused, by the page or by the server. */
export const STOCK_OP_ERRORS = moduleTexts({
  already: ['تم تنفيذه مسبقًا', 'Already processed'],
  nothing_counted: ['لم يُدخل أي عدّ', 'No counts entered'],
  negative: ['سيصبح المخزون سالبًا', 'Stock would go negative'],
  unknown_item: ['صنف غير موجود في المخزون', 'Item not found'],
  insufficient_stock: ['الكمية أكبر من المتاح', 'Quantity exceeds stock'],
  no_lines: ['لا توجد بنود', 'No lines'],
  no_qty: ['أدخل كمية للإرجاع', 'Enter a quantity'],
  exceeds: ['الكمية أكبر من المتاح للإرجاع', 'More than returnable'],
  not_returnable: ['بند غير قابل للإرجاع', 'Line not returnable'],
  damaged_gt_received: ['التالف أكبر من المستلم', 'Damaged exceeds received'],
  scope: TRADE_TEXTS.transfer_scope_error,
})

export function stockOpError(key: string, lang: Lang): string {
  const text = Object.hasOwn(STOCK_OP_ERRORS.table, key) ? STOCK_OP_ERRORS.table[key] : null
  return text ? text[lang === 'en' ? 1 : 0] : key
}

/** Why the server refused: procedures over stock say `stock:` and the key, then the item that it is about. */
export function stockFailure(error: unknown, lang: Lang): string {
  const [, key, item] = /^stock:(\w+)(?: (.+))?$/s.exec(messageOf(error)) ?? []
  if (!key) return failureReason(error, lang)
  return [stockOpError(key, lang), item].filter(Boolean).join(' — ')
}

/** A failure for a table source, which tells the user of it: refusals over stock in their own words. */
export const stockRefusal = (error: unknown): unknown =>
  messageOf(error).startsWith('stock:') ? new Error(stockFailure(error, storedLang())) : error
