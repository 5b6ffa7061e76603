import type { CompanySettings, StockTransfer } from '../../foundation/backend/schema'
import { printDocument } from '../../foundation/paper/printDocument'
import { type TextKey, translate } from '../../foundation/text/dictionary'
import { formatInt } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { transferText } from './texts'

// The form is Arabic in both languages, and so is what it says.
const t = (key: TextKey) => translate('ar', key)

/** The paper that goes along with the goods. */
export function printTransferManifest(transfer: StockTransfer, settings: Partial<CompanySettings> | null): void {
  const row = (label: TextKey, value: string) => ({ label: t(label), value })
  printDocument({
    settings,
    title: t('transfer_manifest_title'),
    docNumber: transfer.number ?? '',
    date: transfer.date,
    partyLabel: t('item'),
    partyName: transfer.item_name,
    columns: ['label', 'value'].map(key => ({ key, label: '' })),
    rows: [
      row('from_warehouse', shownName(transfer.from_warehouse)),
      row('to_warehouse', shownName(transfer.to_warehouse)),
      row('transfer_qty', formatInt(transfer.qty)),
      row('request_details', transfer.note || '-'),
    ],
    // A cashier has no screen that says so.
    notes: transfer.status === 'in_transit' ? [transferText('ar', 'who_confirms')] : undefined,
  })
}
