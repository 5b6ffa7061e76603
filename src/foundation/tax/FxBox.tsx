import { type Dispatch, type SetStateAction, useEffect, useEffectEvent } from 'react'
import { AmountInput } from '../forms/AmountInput'
import { CheckField } from '../forms/CheckField'
import { FieldLabel } from '../forms/FieldLabel'
import { DateInput } from '../forms/fields'
import { Notice } from '../kit/notices/Notice'
import { inputCls } from '../kit/theme'
import { fillTemplate } from '../text/fillTemplate'
import { useLanguage } from '../text/language'
import { ltr } from '../text/ltr'
import { formatMoney } from '../text/numbers'
import {
  CURRENCY_CODES,
  emptyFxState,
  FUNCTIONAL_CURRENCY,
  type FxFormState,
  fxFieldsFor,
  isCurrencyCode,
  latestStoredRate,
  rateFarFrom,
  type StoredRate,
} from './currency'

interface FxBoxProps {
  fx: FxFormState
  setFx: Dispatch<SetStateAction<FxFormState>>
  enabled: boolean
  rates: readonly StoredRate[]
  docDate: string
  total: number
  vat?: number
}

/** What the document comes to in riyals, while the rate is complete. */
function preview({ fx, docDate, total, vat }: FxBoxProps) {
  try {
    return fxFieldsFor(fx, docDate, { total, vat })
  } catch {
    return null
  }
}

/** The currency of a document's form and the rate that its amounts are converted at. */
export function FxBox(props: FxBoxProps) {
  const { fx, setFx, enabled, rates, docDate } = props
  const { t } = useLanguage()
  const foreign = enabled && isCurrencyCode(fx.currency) && fx.currency !== FUNCTIONAL_CURRENCY

  const takeStoredRate = useEffectEvent((currency: string, date: string) => {
    const stored = latestStoredRate(rates, currency, date)
    if (!stored) return
    const { rate, rate_date, source } = stored
    setFx(current =>
      current.typed ? current : { ...current, rate: String(rate), rateDate: rate_date, source: source || 'manual' },
    )
  })
  useEffect(() => {
    if (foreign) takeStoredRate(fx.currency, docDate)
  }, [foreign, fx.currency, docDate])

  if (!enabled) return null

  const change = (changes: Partial<FxFormState>) => setFx(current => ({ ...current, ...changes }))
  const riyals = foreign ? preview(props) : null
  const known = foreign ? rateFarFrom(rates, fx, docDate) : null
  const inRiyals = (amount: number | undefined) =>
    amount === undefined ? '—' : formatMoney(amount, FUNCTIONAL_CURRENCY)

  return (
    <div data-testid="fx-box" className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-4">
      <FieldLabel label={t('fx_currency')}>
        <input
          data-testid="fx-currency"
          dir="ltr"
          list="fx-currency-list"
          maxLength={3}
          autoComplete="off"
          value={fx.currency}
          onChange={({ target }) => {
            const currency = target.value
              .toUpperCase()
              .replace(/[^A-Z]/g, '')
              .slice(0, 3)
            setFx(({ saveRate }) => ({ ...emptyFxState(), currency, saveRate }))
          }}
          className={inputCls}
        />
        <datalist id="fx-currency-list">
          {CURRENCY_CODES.map(code => (
            <option key={code} value={code} />
          ))}
        </datalist>
      </FieldLabel>
      {foreign && (
        <>
          <FieldLabel
            label={
              <>
                {t('fx_rate')} <bdi dir="ltr">{`(1 ${fx.currency} = ? SAR)`}</bdi>
              </>
            }
          >
            <AmountInput
              data-testid="fx-rate"
              required
              value={fx.rate}
              onText={rate =>
                setFx(current => ({
                  ...current,
                  rate,
                  source: 'manual',
                  typed: true,
                  sure: false,
                  rateDate: current.dated ? current.rateDate : '',
                }))
              }
            />
          </FieldLabel>
          <FieldLabel label={t('fx_rate_date')}>
            <DateInput
              data-testid="fx-rate-date"
              value={fx.rateDate || docDate}
              onChange={({ target }) => change({ rateDate: target.value, typed: true, dated: true })}
            />
          </FieldLabel>
          <FieldLabel label={t('fx_source')}>
            <input
              data-testid="fx-source"
              maxLength={80}
              value={fx.source}
              onChange={({ target }) => change({ source: target.value })}
              className={inputCls}
            />
          </FieldLabel>
          {known && (
            <Notice
              tone="warn"
              testId="fx-rate-far"
              className="col-span-full mb-4"
              title={fillTemplate(t('fx_rate_far'), {
                rate: ltr(`1 ${fx.currency} = ${known.rate} ${FUNCTIONAL_CURRENCY}`.replaceAll(' ', '\u00a0')),
                date: ltr(known.rate_date),
              })}
            >
              <CheckField
                testId="fx-rate-sure"
                required
                checked={fx.sure === true}
                onChange={sure => change({ sure })}
                label={t('fx_rate_sure')}
                className="py-0!"
              />
            </Notice>
          )}
          <div className="col-span-full mb-4 flex flex-wrap items-center gap-x-6 gap-y-2 rounded-lg bg-brand-soft px-3 py-2 text-sm text-slate-700">
            <span>
              {t('fx_functional_total')}:{' '}
              <strong data-testid="fx-functional-total">{inRiyals(riyals?.total_functional)}</strong>
            </span>
            {riyals?.vat_total_functional !== undefined && (
              <span>
                {t('fx_functional_vat')}: <strong>{inRiyals(riyals.vat_total_functional)}</strong>
              </span>
            )}
            <CheckField
              testId="fx-save-rate"
              checked={fx.saveRate}
              onChange={saveRate => change({ saveRate })}
              label={t('fx_save_rate')}
              className="py-0! sm:ms-auto"
            />
          </div>
        </>
      )}
    </div>
  )
}
