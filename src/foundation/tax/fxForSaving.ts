import type { ContextType } from 'react'
import { showToast } from '../kit/notices/toasts'
import { translate } from '../text/dictionary'
import type { Lang } from '../text/language'
import { type FxFormState, fxFieldsFor } from './currency'
import type { FxContext } from './FxContext'

type Rates = Pick<ContextType<typeof FxContext>, 'enabled' | 'saveRate'>

/**
 * The currency fields of a document that is being saved; null when they are wrong, which the user is told. Keeps the rate
 * for later documents where the form asks for it.
 */
export function fxForSaving(
  { enabled, saveRate }: Rates,
  { fx, date }: { fx: FxFormState; date: string },
  totals: { total: number; vat: number },
  lang: Lang,
): ReturnType<typeof fxFieldsFor> | null {
  if (!enabled) return {}
  let fields: ReturnType<typeof fxFieldsFor>
  try {
    fields = fxFieldsFor(fx, date, totals)
  } catch {
    showToast(translate(lang, 'fx_rate_invalid'))
    return null
  }
  const { currency_code, exchange_rate: rate, exchange_rate_date: rate_date, exchange_rate_source: source } = fields
  if (fx.saveRate && currency_code && rate && rate_date && source) {
    // The document doesn't wait for it; a failure is told by the table of the rates.
    saveRate({ currency_code, rate, rate_date, source })
  }
  return fields
}
