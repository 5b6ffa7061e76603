import { type ReactNode, useState } from 'react'
import type { Shipment, ShipmentCost } from '../../foundation/backend/schema'
import { CheckField } from '../../foundation/forms/CheckField'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { StepTrail } from '../../foundation/records/StepTrail'
import { StatusBadge } from '../../foundation/records/statuses'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { formatMoney, formatRiyals, SAR } from '../../foundation/text/numbers'
import { ShipmentCosts } from './ShipmentCosts'
import { ShipmentMoves } from './ShipmentMoves'
import { ShipmentSection } from './ShipmentSection'
import type { ShipmentSteps } from './shipmentSteps'
import { landedCost } from './shipments'
import {
  customsEstimate,
  isOpenShipment,
  requiredShipmentDocs,
  SHIPMENT_STATUS_FLOW,
  type ShipmentDoc,
  shipmentDocsProgress,
} from './shippingRules'
import { SHIPMENT_STATUS_STYLES, shipmentDocText, shippingText } from './texts'

interface ShipmentDetailProps {
  shipment: Shipment
  /** Those of other shipments can be among them. */
  costs: ShipmentCost[]
  steps: ShipmentSteps
  canEdit: boolean
  user: string
  onClose: () => void
}

/** One shipment: where it is, its documents, and what it costs. */
export function ShipmentDetail({ shipment, costs, steps, canEdit, user, onClose }: ShipmentDetailProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof shippingText>[1]) => shippingText(lang, key)
  const changes = canEdit && isOpenShipment(shipment)
  const landed = landedCost(shipment, costs)

  return (
    <Modal
      open
      wide
      title={
        <>
          <bdi>{shipment.number}</bdi>
          {shipment.party_name && (
            <>
              {' — '}
              <bdi>{shipment.party_name}</bdi>
            </>
          )}
        </>
      }
      onClose={onClose}
    >
      <div data-testid="ship-detail" className="grid grid-cols-1 gap-6 text-sm">
        <Way status={shipment.status} />
        {changes && <ShipmentMoves shipment={shipment} user={user} onAdvance={steps.advanceShipment} />}
        <Facts shipment={shipment} />
        <Documents shipment={shipment} disabled={!changes} onTick={steps.tickDocument} />
        <ShipmentCosts
          shipment={shipment}
          costs={costs.filter(({ shipment_id }) => shipment_id === shipment.id)}
          steps={steps}
          canEdit={canEdit}
        />
        <dl
          data-testid="ship-landed"
          className="grid grid-cols-2 gap-x-6 gap-y-3 rounded-xl bg-slate-50 px-5 py-4 sm:grid-cols-3"
        >
          <Fact label={text('goods')}>{SAR(landed.goods)}</Fact>
          <Fact label={text('extra')}>{SAR(landed.extra)}</Fact>
          <Fact label={text('landed')} strong>
            <span data-testid="ship-landed-total">{SAR(landed.landed)}</span>
          </Fact>
          <Fact label={text('multiplier')}>{landed.multiplier ?? '—'}</Fact>
          <Fact label={text('recoverable')}>{SAR(landed.recoverableVat)}</Fact>
          <Fact label={text('unpaid')}>{SAR(landed.unpaid)}</Fact>
        </dl>
        {shipment.direction === 'import' && <Estimate landed={landed} />}
        <ShipmentSection title={text('timeline')}>
          <ol className="grid gap-1.5">
            {shipment.events.toReversed().map(({ status, date, by }, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: events are only ever added
              <li key={shipment.events.length - at}>
                <bdi>{date}</bdi> — {SHIPMENT_STATUS_STYLES[status][lang]}
                {by && (
                  <span className="text-slate-600">
                    {' '}
                    (<bdi>{shownPerson(by, lang)}</bdi>)
                  </span>
                )}
              </li>
            ))}
          </ol>
        </ShipmentSection>
      </div>
    </Modal>
  )
}

const Fact = ({ label, strong, children }: { label: string; strong?: boolean; children: ReactNode }) => (
  <div className="min-w-0">
    <dt className="text-slate-600">{label}</dt>
    <dd className={`break-words text-slate-900 ${strong ? 'font-semibold text-base' : 'font-medium'}`}>
      <bdi>{children}</bdi>
    </dd>
  </div>
)

function Way({ status }: Pick<Shipment, 'status'>) {
  const { lang } = useLanguage()
  const at = SHIPMENT_STATUS_FLOW.indexOf(status)
  if (at < 0) return <StatusBadge of={SHIPMENT_STATUS_STYLES} status={status} />
  return (
    <StepTrail
      steps={SHIPMENT_STATUS_FLOW.map((step, place) => ({
        key: step,
        name: SHIPMENT_STATUS_STYLES[step][lang],
        state: place < at || status === 'delivered' ? 'done' : place === at ? 'current' : 'todo',
      }))}
    />
  )
}

const FACTS = [
  'po_number',
  'carrier',
  'tracking_no',
  'bl_no',
  'container_no',
  'incoterm',
  'origin',
  'destination',
  'port_of_entry',
  'hs_code',
  'etd',
  'eta',
] as const

/** What its papers say, as far as it was entered. */
function Facts({ shipment }: { shipment: Shipment }) {
  const { lang } = useLanguage()
  const known = FACTS.filter(key => shipment[key])
  const foreign = shipment.currency && shipment.currency !== 'SAR'
  if (known.length === 0 && !foreign && !shipment.customs_declaration_no) return null
  return (
    <dl className="grid grid-cols-2 gap-x-6 gap-y-3 sm:grid-cols-4">
      {known.map(key => (
        <Fact key={key} label={shippingText(lang, key)}>
          {shipment[key]}
        </Fact>
      ))}
      {foreign && (
        <Fact label={shippingText(lang, 'goods_value')}>
          {formatMoney(shipment.goods_value, shipment.currency ?? undefined)}
        </Fact>
      )}
      {shipment.customs_declaration_no && (
        <Fact label={shippingText(lang, 'declaration')}>{shipment.customs_declaration_no}</Fact>
      )}
    </dl>
  )
}

interface DocumentsProps {
  shipment: Shipment
  disabled: boolean
  onTick: ShipmentSteps['tickDocument']
}

function Documents({ shipment, disabled, onTick }: DocumentsProps) {
  const { lang } = useLanguage()
  // What was ticked shows at once, and goes back if it wasn't saved.
  const [ticked, setTicked] = useState<Partial<Record<ShipmentDoc, boolean>>>({})
  const docs = { ...shipment.docs, ...ticked }
  const { have, total } = shipmentDocsProgress({ ...shipment, docs })

  async function tick(key: ShipmentDoc, inHand: boolean) {
    setTicked(current => ({ ...current, [key]: inHand }))
    await onTick(shipment, key, inHand)
    setTicked(({ [key]: _, ...others }) => others)
  }

  return (
    <ShipmentSection
      title={
        <>
          {shippingText(lang, 'documents')} <bdi dir="ltr">{`${have}/${total}`}</bdi>
        </>
      }
    >
      <fieldset disabled={disabled} className="grid gap-x-6 disabled:opacity-70 sm:grid-cols-2 md:grid-cols-3">
        {requiredShipmentDocs(shipment.direction).map(key => (
          <CheckField
            key={key}
            testId={`ship-doc-${key}`}
            label={shipmentDocText(lang, key)}
            checked={docs[key] === true}
            onChange={inHand => tick(key, inHand)}
          />
        ))}
      </fieldset>
    </ShipmentSection>
  )
}

/** What customs will ask for, on demand. */
function Estimate({ landed: { goods, byKind } }: { landed: ReturnType<typeof landedCost> }) {
  const { lang } = useLanguage()
  const [asked, setAsked] = useState(false)
  const { cif, duty, vat, total } = customsEstimate({ ...byKind, goodsValue: goods })
  return (
    <div className="grid justify-items-start gap-2">
      <button type="button" data-testid="ship-est" onClick={() => setAsked(true)} className={secondaryBtnCls}>
        {shippingText(lang, 'estimate')}
      </button>
      {asked && (
        <div role="status">
          <p>
            <bdi dir="ltr" data-testid="ship-est-out" className="font-semibold text-slate-900">
              {`CIF ${formatRiyals(cif)} · ${formatRiyals(duty)} + ${formatRiyals(vat)} = ${formatRiyals(total)}`}
            </bdi>
          </p>
          <p className="text-slate-600 text-xs leading-5">{shippingText(lang, 'estimate_note')}</p>
        </div>
      )}
    </div>
  )
}
