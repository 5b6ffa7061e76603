import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Facts } from '../../foundation/kit/Facts'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { StatusBadge } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { BatchCost } from './BatchCost'
import type { bomCost } from './bomCost'
import type { ListedBom, ListedBomLine } from './jsonColumns'
import { bomName } from './manufacturingSteps'
import { BOM_STATUSES, manufacturingText } from './texts'

interface BomDetailsProps {
  bom: ListedBom
  costs: ReturnType<typeof bomCost>
  centre?: string
  onClose: () => void
}

/** A bill as it stands, for whoever can't change it. */
export function BomDetails({ bom, costs, centre, onClose }: BomDetailsProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof manufacturingText>[1]) => manufacturingText(lang, key)
  return (
    <Modal open wide title={bomName(bom)} onClose={onClose} testId="bom-view">
      <div className="grid gap-4">
        {bom.status !== 'draft' && <Notice tone="info">{text('bom_frozen')}</Notice>}
        <Facts
          rows={[
            [text('status'), <StatusBadge key="status" of={BOM_STATUSES} status={bom.status} />],
            [text('output_qty'), formatInt(bom.output_qty)],
            [text('center'), centre],
            [text('labor_min'), formatInt(bom.labor_minutes)],
            [text('overhead'), formatInt(bom.overhead_pct)],
          ]}
        />
        <DataTable noSort cols={lineColumns(lang)} rows={bom.lines} />
        <BatchCost title={text('cost_preview')} costs={costs} testId="bom-cost" />
      </div>
    </Modal>
  )
}

const lineColumns = (lang: Lang): ReportColumn<ListedBomLine>[] => [
  {
    key: 'component_name',
    label: manufacturingText(lang, 'component'),
    strong: true,
    text: ({ component_name, component_code }) => component_name || component_code,
  },
  quantityColumn('qty', manufacturingText(lang, 'qty')),
  { key: 'uom', label: manufacturingText(lang, 'unit') },
  quantityColumn('waste_pct', manufacturingText(lang, 'waste')),
  { key: 'unit_cost', label: manufacturingText(lang, 'c_unit'), type: 'money' },
]
