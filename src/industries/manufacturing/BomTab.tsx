import { useState } from 'react'
import type { MfgBom } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import type { CrudRowAction } from '../../foundation/lists/crud/CrudRowActions'
import { PagedList } from '../../foundation/lists/pages/PagedList'
import { useRereadLists } from '../../foundation/lists/pages/useRereadLists'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { useItems } from '../../inventory/useItems'
import { useCanEdit } from '../frame/sectors'
import { BomDetails } from './BomDetails'
import { BomEditor } from './BomEditor'
import { listedBomCost } from './bomCost'
import type { ListedBom } from './jsonColumns'
import { bomName, bomPages, copyBom, deleteBom, moveBom, saveBom, workCentres } from './manufacturingSteps'
import { BOM_STATUSES, manufacturingText } from './texts'

/** How each product is made, and what a piece of it costs by that. */
export function BomTab() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit('manufacturing')
  const items = useItems()
  const { rows: centres } = useKeptTable(workCentres)
  const { version, take } = useRereadLists()
  const [opened, setOpened] = useState<ListedBom | 'new'>()
  const text = (key: Parameters<typeof manufacturingText>[1]) => manufacturingText(lang, key)

  const centreOf = (bom: ListedBom) => centres.find(({ id }) => id === bom.work_center_id)
  const close = () => setOpened(undefined)

  async function move(step: Promise<MfgBom | null>) {
    const bom = await take(step)
    if (bom) tellSaved(bomName(bom))
  }
  const actions: CrudRowAction<ListedBom>[] = [
    {
      key: 'edit',
      label: { ar: 'تعديل', en: 'Edit' },
      onClick: setOpened,
      show: ({ status }) => canEdit && status === 'draft',
    },
    {
      key: 'newver',
      label: text('new_version'),
      show: ({ status }) => canEdit && status !== 'draft',
      onClick: bom => move(copyBom(bom)),
    },
    {
      key: 'archive',
      label: text('archive'),
      more: true,
      show: ({ status }) => canEdit && status === 'active',
      onClick: bom => move(moveBom(bom, 'archived')),
    },
    {
      key: 'restore',
      label: text('restore'),
      more: true,
      show: ({ status, replaced }) => canEdit && status === 'archived' && !replaced,
      onClick: bom => move(moveBom(bom, 'active')),
    },
  ]

  return (
    <>
      <PagedList
        id="bom"
        title={text('boms')}
        pages={bomPages}
        version={version}
        columns={bomColumns(lang, bom => listedBomCost(bom, centreOf(bom)?.hourly_rate).unit)}
        actions={actions}
        onDelete={canEdit ? bom => take(deleteBom(bom)) : undefined}
        canDelete={({ status }) => status === 'draft'}
        onOpen={setOpened}
        searchHint={text('search')}
        empty={text('none')}
        onNew={canEdit ? () => setOpened('new') : undefined}
        newLabel={text('new_bom')}
      />
      {opened && (opened === 'new' || (canEdit && opened.status === 'draft')) && (
        <BomEditor
          bom={opened === 'new' ? undefined : opened}
          items={items}
          centres={centres}
          onSave={(bom, activate) => take(saveBom(bom, activate))}
          onClose={close}
        />
      )}
      {opened && opened !== 'new' && !(canEdit && opened.status === 'draft') && (
        <BomDetails
          bom={opened}
          costs={listedBomCost(opened, centreOf(opened)?.hourly_rate)}
          centre={centreOf(opened)?.name}
          onClose={close}
        />
      )}
    </>
  )
}

const bomColumns = (lang: Lang, unitCost: (bom: ListedBom) => number): ReportColumn<ListedBom>[] => [
  {
    key: 'product_name',
    label: manufacturingText(lang, 'product'),
    strong: true,
    text: ({ product_name, product_code }) => product_name || product_code,
  },
  { key: 'product_code', label: manufacturingText(lang, 'code'), ltr: true, card: 'plain' },
  { key: 'version', label: manufacturingText(lang, 'version'), text: ({ version }) => ltr(`v${version}`) },
  { ...quantityColumn('output_qty', manufacturingText(lang, 'output_qty')), card: 'none' },
  statusColumn(BOM_STATUSES, lang),
  {
    key: 'unit_cost',
    label: manufacturingText(lang, 'c_unit'),
    type: 'money',
    card: 'figure',
    noSort: true,
    value: unitCost,
  },
]
