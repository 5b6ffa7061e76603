import type { InventoryItem } from '../foundation/backend/schema'
import { EmptyState } from '../foundation/kit/EmptyState'
import { Modal } from '../foundation/kit/Modal'
import { useLanguage } from '../foundation/text/language'
import { inventoryText } from '../inventory/texts'

interface ItemLabelDialogProps {
  open: boolean
  onClose: () => void
  items: InventoryItem[]
  allItems: InventoryItem[]
  business?: string
  /** Stores a code made here; true when it was saved. */
  onSaveBarcode: (itemId: string, barcode: string) => Promise<boolean>
}

/** Stands for the label printer, which isn't built yet. */
export function ItemLabelDialog({ open, onClose, items }: ItemLabelDialogProps) {
  const { lang } = useLanguage()
  const title = inventoryText(lang, 'stickers')
  return (
    <Modal open={open} title={items.length === 1 ? items[0].name : title} onClose={onClose}>
      <EmptyState text={inventoryText(lang, 'stickers_coming')} />
    </Modal>
  )
}
