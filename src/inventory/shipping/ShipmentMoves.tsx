import { useState } from 'react'
import type { Shipment } from '../../foundation/backend/schema'
import { ConfirmButton } from '../../foundation/forms/ConfirmButton'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { StepButton } from '../../foundation/forms/StepButton'
import { useStep } from '../../foundation/forms/useStep'
import { dangerBtnCls, inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import type { ShipmentSteps } from './shipmentSteps'
import { nextShipmentStatus, type ShipmentStatus } from './shippingRules'
import { SHIPMENT_STATUS_STYLES, shippingText } from './texts'

interface ShipmentMovesProps {
  shipment: Shipment
  user: string
  onAdvance: ShipmentSteps['advanceShipment']
}

/** Where an open shipment can go from here. */
export function ShipmentMoves({ shipment, user, onAdvance }: ShipmentMovesProps) {
  const { lang } = useLanguage()
  const stored = shipment.customs_declaration_no ?? ''
  const [typed, setTyped] = useState<string>()
  const { busy, take } = useStep()
  const next = nextShipmentStatus(shipment.status)

  async function move(status: ShipmentStatus) {
    const moved = await take(onAdvance(shipment, status, { declaration: typed ?? stored, user }))
    if (moved) setTyped(undefined)
    return moved
  }

  return (
    <form className="flex flex-wrap items-end gap-3" onSubmit={event => event.preventDefault()}>
      {shipment.direction === 'import' && (
        <FieldLabel label={shippingText(lang, 'declaration')} className="mb-0! w-full sm:w-64">
          <input
            // What was saved is no longer something typed.
            key={stored}
            data-testid="ship-decl"
            dir="ltr"
            autoComplete="off"
            value={typed ?? stored}
            onChange={({ target }) => setTyped(target.value)}
            className={inputCls}
          />
        </FieldLabel>
      )}
      {next && (
        <StepButton testId="ship-advance" disabled={busy} onStep={() => move(next)} look={primaryBtnCls}>
          {shippingText(lang, 'move_to')}: {SHIPMENT_STATUS_STYLES[next][lang]}
        </StepButton>
      )}
      <ConfirmButton
        testId="ship-cancel"
        label={SHIPMENT_STATUS_STYLES.cancelled[lang]}
        disabled={busy}
        look={secondaryBtnCls}
        sureLook={dangerBtnCls}
        onConfirm={() => move('cancelled')}
      />
    </form>
  )
}
