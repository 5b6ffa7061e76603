import { useState } from 'react'
import type { EcomMetalPrice } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { formText } from '../../foundation/forms/formTexts'
import { Notice } from '../../foundation/kit/notices/Notice'
import { Segments } from '../../foundation/kit/Segments'
import { inputCls } from '../../foundation/kit/theme'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, num } from '../../foundation/text/numbers'
import { callEcomRpc } from '../callEcomRpc'
import { METAL_PURITIES, metalPricesFromSpot, validateMetalPrices } from '../metalPrices'
import { METALS, purityLabel } from '../pricingNames'
import { ecomRefusal } from '../refusals'
import { type Metal, type MetalSettings, pricesOf } from './metalBook'
import { PurityPrices } from './PurityPrices'
import { usePriceText } from './texts'

interface ProposalFormProps {
  startsWith: Metal
  prices: EcomMetalPrice[]
  settings: MetalSettings
  reload: () => Promise<void>
}

/** Asks for other prices of a metal. They wait for two more people. */
export function ProposalForm({ startsWith, prices, settings, reload }: ProposalFormProps) {
  const { lang } = useLanguage()
  const text = usePriceText()
  const [metal, setMetal] = useState(startsWith)
  const [mode, setMode] = useState<'spot' | 'manual'>('spot')
  const [ounce, setOunce] = useState('')
  const [margin, setMargin] = useState(`${settings.premium_pct}`)
  const [typed, setTyped] = useState<Record<string, string>>({})
  const [evidence, setEvidence] = useState('')
  const [confirmed, setConfirmed] = useState(false)

  const purities = METAL_PURITIES[metal]
  const spot = metalPricesFromSpot(metal, ounce, settings.sar_peg, margin)
  const proposal: Record<string, unknown> | null = mode === 'spot' ? spot : typed
  const complete = proposal !== null && purities.every(purity => num(proposal[purity]) > 0)
  const check = complete ? validateMetalPrices(metal, proposal, pricesOf(prices, metal), settings.max_jump_pct) : null
  const fault = check && !check.ok ? check.error : null
  const jumps = fault === 'jump_too_large'

  async function send() {
    const sent = await callEcomRpc(
      'ecom_set_metal_prices',
      {
        p_metal: metal,
        p_prices: Object.fromEntries(purities.map(purity => [purity, num(proposal?.[purity])])),
        p_source: mode,
        p_spot: mode === 'spot' ? num(ounce) : null,
        p_premium: mode === 'spot' ? num(margin) : 0,
        p_note: evidence,
        p_force: confirmed,
      },
      () => text('sent'),
    )
    // The prices in force may have moved meanwhile, and so may what has to be confirmed.
    await reload()
    return sent !== null
  }

  return (
    <Form
      id="ecgold-change"
      recordName={null}
      saveLabel={text('apply')}
      saveTestId="ecgold-apply"
      incomplete={!check || evidence.trim().length < 5 || (fault !== null && !(jumps && confirmed))}
      onSave={send}
    >
      <div className="mb-4 flex flex-wrap gap-2">
        <Segments
          testId="ecgold-change-metal"
          options={(['gold', 'silver'] as const).map(key => ({ key, label: METALS[key][lang] }))}
          selected={metal}
          onSelect={chosen => {
            setMetal(chosen)
            setTyped({})
            setConfirmed(false)
          }}
        />
        <Segments
          testId="ecgold-mode"
          options={[
            { key: 'spot', label: text('from_ounce') },
            { key: 'manual', label: text('by_hand') },
          ]}
          selected={mode}
          onSelect={chosen => {
            setMode(chosen)
            setConfirmed(false)
          }}
        />
      </div>
      {mode === 'spot' ? (
        <>
          <div className="grid gap-x-4 sm:grid-cols-3">
            <FieldLabel label={text('ounce')}>
              <AmountInput required data-testid="ecgold-ounce" value={ounce} onText={setOunce} />
            </FieldLabel>
            <FieldLabel label={text('peg')}>
              <AmountInput readOnly value={settings.sar_peg} onText={() => {}} />
            </FieldLabel>
            <FieldLabel label={text('margin')}>
              <AmountInput signed data-testid="ecgold-margin" value={margin} onText={setMargin} />
            </FieldLabel>
          </div>
          {spot && (
            <div className="mb-4">
              <PurityPrices id="ecgold-new" metal={metal} prices={spot} />
            </div>
          )}
        </>
      ) : (
        <div className="grid grid-cols-2 gap-x-4">
          {purities.map(purity => (
            <FieldLabel key={purity} label={purityLabel(lang, metal, purity)}>
              <AmountInput
                required
                data-testid={`ecgold-price-${purity}`}
                value={typed[purity]}
                onText={value => setTyped({ ...typed, [purity]: value })}
              />
            </FieldLabel>
          ))}
        </div>
      )}
      <p className="mb-4 text-slate-500 text-xs leading-5">{text('before_vat')}</p>
      <FieldLabel label={text('evidence')}>
        <input
          required
          pattern="\s*\S.{3,}\S\s*"
          title={fillCounts(formText(lang, 'reason_short'), { n: formatInt(5) })}
          data-testid="ecgold-evidence"
          value={evidence}
          onChange={({ target }) => setEvidence(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      {fault && (
        <Notice tone="risk" role="alert" testId="ecgold-fault" className="mb-4">
          {ecomRefusal(lang, fault)}
          {jumps && (
            <CheckField testId="ecgold-confirm" label={text('confirm')} checked={confirmed} onChange={setConfirmed} />
          )}
        </Notice>
      )}
      <p className="mb-4 text-slate-500 text-xs leading-5">{text('by_itself')}</p>
    </Form>
  )
}
