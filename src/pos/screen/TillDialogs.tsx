import { Modal } from '../../foundation/kit/dialogs/Modal'
import { useLanguage } from '../../foundation/text/language'
import { HeldSalesDialog } from '../cart/HeldSalesDialog'
import { SerialPickerDialog } from '../cart/SerialPickerDialog'
import { cartTotals, type PosCart, type PosCartLine, type SaleItem } from '../offlineOutbox/cart'
import { readOutbox } from '../offlineOutbox/outbox'
import { DrawerOpenDialog } from '../payment/DrawerOpenDialog'
import { PosPaymentDialog } from '../payment/PosPaymentDialog'
import { PriceOverrideDialog } from '../payment/PriceOverrideDialog'
import { ReceiptDialog } from '../payment/ReceiptDialog'
import { ShiftSalesDialog } from '../shifts/ShiftSalesDialog'
import type { OpenTill } from './openTill'
import { screenText } from './texts'
import type { SellingState } from './useSelling'
import { withPosReturnLog } from './withPosReturnLog'

/** The open dialog of a till: a line is one whose price is changed, an item one whose unit is asked for. */
export type TillDialog =
  'pay' | 'receipt' | 'held' | 'sales' | 'returns' | 'drawer' | { line: PosCartLine } | { item: SaleItem }

interface TillDialogsProps {
  till: OpenTill
  selling: SellingState
}

export function TillDialogs({ till, selling }: TillDialogsProps) {
  const { dialog, cart, receipts, busy, closeDialog: onClose } = selling
  const { lang } = useLanguage()
  if (dialog === null) return null
  if (typeof dialog === 'object') {
    if ('line' in dialog) {
      const apply = selling.applyPriceOverride
      return <PriceOverrideDialog line={dialog.line} busy={busy} onApply={apply} onClose={onClose} />
    }
    const { item } = dialog
    return (
      <SerialPickerDialog
        key={cart.lines.length}
        item={item}
        serials={selling.units}
        taken={takenUnits(till.tenant, cart)}
        onPick={unit => selling.addUnit(item, unit)}
        onSkip={() => selling.addUnit(item)}
        onClose={onClose}
      />
    )
  }
  switch (dialog) {
    case 'pay':
      return (
        <PosPaymentDialog
          total={cartTotals(cart).total}
          busy={busy}
          requireCardRef={till.limits.requireCardRef}
          onClose={onClose}
          onConfirm={selling.pay}
        />
      )
    case 'receipt':
      return (
        <ReceiptDialog
          model={receipts.last}
          autoPrint={receipts.autoPrint}
          setAutoPrint={receipts.setAutoPrint}
          onPrint={receipts.printLast}
          onNew={onClose}
          onClose={onClose}
        />
      )
    case 'held':
      return (
        <HeldSalesDialog
          held={selling.held}
          onClose={onClose}
          onRecall={selling.recallHeldSale}
          onDrop={selling.dropHeldSale}
        />
      )
    case 'sales':
      return <ShiftSalesDialog sales={till.sales.rows ?? []} onReprint={receipts.reprintSale} onClose={onClose} />
    case 'drawer':
      return <DrawerOpenDialog busy={busy} onOpen={selling.openDrawerManually} onClose={onClose} />
    case 'returns':
      return (
        <Modal open size="drawer" title={screenText(lang, 'sales_return')} onClose={onClose}>
          <div data-testid="pos-returns-panel">
            {till.returnsSlot?.(withPosReturnLog(till.tenant, till.shift.id), till.shift.id)}
          </div>
        </Modal>
      )
  }
}

/** Units that this cart holds, or that were sold without the network. */
const takenUnits = (tenant: string, cart: PosCart): string[] =>
  [...cart.lines, ...readOutbox(tenant).flatMap(({ payload }) => payload.invoice.items)].flatMap(
    ({ serial_no }) => serial_no ?? [],
  )
