import { Plus, Trash2 } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import type { DepreciationRun, FixedAsset, NewRow } from '../../foundation/backend/schema'
import { costCentreCache } from '../../foundation/backend/tenantContext'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type CrudRowAction, CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { statusColumn } from '../../foundation/records/statuses'
import { useStore } from '../../foundation/store'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, type Translate, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { roundMoney, SAR } from '../../foundation/text/numbers'
import { costCentreLabel } from '../costCentreLabel'
import { DepreciationCard } from './DepreciationCard'
import { type AssetSale, DisposalForm } from './DisposalForm'
import {
  accumulatedDepreciation,
  type DepreciationLine,
  depreciationRunLines,
  isMonth,
  monthlyDepreciation,
  netBookValue,
  type OpenDepreciation,
} from './depreciation'
import { FixedAssetForm } from './FixedAssetForm'
import { FixedAssetsDashboard } from './FixedAssetsDashboard'
import { ASSET_STATUSES, fixedAssetText } from './texts'

interface FixedAssetsScreenProps {
  assets: FixedAsset[]
  /** The day on which the company began here. */
  since?: string
  loading?: boolean
  /** Some assets are missing, so that no figure is built on them. */
  capped?: boolean
  /** Given when something could not be read. */
  onRetry?: () => void
  /** What is posted for this month and for the chosen one; null until it is known. */
  runs: Pick<DepreciationRun, 'asset_id' | 'period'>[] | null
  /** What isn't posted of the months before the chosen one. */
  earlier?: readonly OpenDepreciation[]
  month: string
  onMonth: (month: string) => void
  // Each answers null when nothing was saved.
  onAdd: (asset: NewRow<'fixed_assets'>) => Promise<unknown>
  onDispose: (asset: FixedAsset, sale: AssetSale | null) => Promise<unknown>
  /** Takes back a disposal that was a mistake. */
  onTakeBack: (asset: FixedAsset) => Promise<unknown>
  onDelete: (asset: FixedAsset) => Promise<boolean>
  /** Whether the user may give money back, as finance does. */
  returnsMoney: boolean
  /** Gives how many assets were posted, once `runs` tells of them. */
  onPost: (lines: DepreciationLine[], month: string) => Promise<number>
}

/** An asset as the end of the chosen month leaves it; one that has gone is struck through. */
interface ListedAsset extends FixedAsset {
  monthly: number
  accum: number
  nbv: number
  centre: string
  _muted: boolean
}

/** What the company bought to keep, and what it is still worth. */
export function FixedAssetsScreen(props: FixedAssetsScreenProps) {
  const {
    assets,
    loading = false,
    capped = false,
    onRetry,
    runs,
    earlier = [],
    month,
    onMonth,
    onAdd,
    onDispose,
    onTakeBack,
    onDelete,
    returnsMoney,
    onPost,
  } = props
  const { t, lang } = useLanguage()
  const centres = useStore(costCentreCache, ({ rows }) => rows)
  const [adding, setAdding] = useState(false)
  const [disposing, setDisposing] = useState<FixedAsset>()
  const [deleting, setDeleting] = useState<FixedAsset>()
  const register = useRef<HTMLDivElement>(null)
  const posting = useRef<HTMLDivElement>(null)

  const listed = useMemo(
    () =>
      assets.map(asset => ({
        ...asset,
        monthly: monthlyDepreciation(asset),
        accum: accumulatedDepreciation(asset, month),
        nbv: netBookValue(asset, month),
        centre: costCentreLabel(asset.cost_center_id, centres),
        _muted: asset.status !== 'active',
      })),
    [assets, month, centres],
  )
  const real = useMemo(() => assets.filter(({ status }) => status !== 'cancelled'), [assets])
  const columns = useMemo(() => assetColumns(t, lang), [t, lang])
  // By so much the books value these assets higher.
  const unposted = useMemo(() => {
    if (!runs || !isMonth(month)) return 0
    const owned = assets.filter(({ status }) => status === 'active')
    const ids = new Set(owned.map(({ id }) => id))
    const before = earlier.filter(({ asset_id }) => ids.has(asset_id))
    return roundMoney(
      before.reduce((sum, { amount, closed }) => sum + amount + closed, depreciationRunLines(owned, runs, month).total),
    )
  }, [assets, runs, earlier, month])

  const mayReturn = (...methods: FixedAsset['payment_method'][]) =>
    returnsMoney || !methods.some(method => method === 'cash' || method === 'bank')
  const none = assets.length === 0
  const addButton = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setAdding(true)} className={look}>
      <Plus aria-hidden className="size-4" />
      {t('fa_add')}
    </button>
  )
  const actions: CrudRowAction<(typeof listed)[number]>[] = [
    {
      key: 'undispose',
      testId: ({ id }) => `undispose-${id}`,
      label: fixedAssetText(lang, 'undispose'),
      asks: fixedAssetText(lang, 'undispose_note'),
      show: ({ status, disposal_method }) => status === 'disposed' && mayReturn(disposal_method),
      onClick: asset => onTakeBack(asset),
    },
    {
      key: 'dispose',
      testId: ({ id }) => `dispose-${id}`,
      label: t('fa_dispose'),
      show: ({ status }) => status === 'active',
      onClick: asset => setDisposing(asset),
    },
    {
      key: 'delete',
      testId: ({ id }) => `delete-${id}`,
      label: t('delete'),
      icon: Trash2,
      show: ({ status, payment_method, disposal_method }) =>
        status !== 'cancelled' && mayReturn(payment_method, disposal_method),
      onClick: asset => setDeleting(asset),
    },
  ]
  const scrollTo = (place: typeof register) => () => place.current?.scrollIntoView({ behavior: 'smooth' })

  return (
    <div className="grid grid-cols-1 gap-2">
      <PageHeading
        title={t('nav_fixed_assets')}
        subtitle={t('fa_intro')}
        actions={addButton('fa-add', primaryBtnCls)}
      />
      {onRetry && (none || !runs) ? (
        <NotLoaded id="assets" onRetry={onRetry} />
      ) : (
        <>
          {!none && !capped && (
            <FixedAssetsDashboard
              assets={real}
              runs={runs}
              onOpen={scrollTo(register)}
              onOpenPosting={scrollTo(posting)}
            />
          )}
          <div ref={register} data-testid="assets-table">
            <ReportTable
              id="assets"
              title={fixedAssetText(lang, 'register')}
              exportName="fixed-assets"
              index
              empty={loading && none ? t('ss_loading') : undefined}
              first={none && !loading && { text: t('fa_empty'), action: addButton('fa-add-first', secondaryBtnCls) }}
              columns={columns}
              rows={listed}
              hideTotals={capped}
              totalWhere={({ _muted }) => !_muted}
              rowProps={({ id }) => ({ 'data-testid': `asset-${id}` })}
              rowActions={asset => <CrudRowActions id="asset" row={asset} actions={actions} />}
            />
            {unposted > 0 && !capped && (
              <p data-testid="assets-unposted" className="px-1 pt-2 text-slate-600 text-sm">
                {fillTemplate(fixedAssetText(lang, 'unposted'), { month: ltr(month), v: SAR(unposted) })}
              </p>
            )}
          </div>
          <DepreciationCard
            ref={posting}
            assets={real}
            runs={runs}
            earlier={earlier}
            month={month}
            onMonth={onMonth}
            onPost={onPost}
          />
        </>
      )}

      <Modal open={adding} title={t('fa_add')} onClose={() => setAdding(false)}>
        <FixedAssetForm since={props.since} onAdd={onAdd} />
      </Modal>
      {disposing && (
        <Modal open title={`${t('fa_dispose')}: ${apart(disposing.name)}`} onClose={() => setDisposing(undefined)}>
          <DisposalForm
            asset={disposing}
            closed={earlier.find(({ asset_id }) => asset_id === disposing.id)?.closed}
            onDispose={onDispose}
          />
        </Modal>
      )}
      {deleting && (
        <Modal open title={`${t('delete')}: ${apart(deleting.name)}`} onClose={() => setDeleting(undefined)}>
          <Form
            danger
            id="asset-delete"
            recordName={null}
            saveLabel={t('delete')}
            onSave={async () => {
              const deleted = await onDelete(deleting)
              if (deleted) showToast(`${fixedAssetText(lang, 'deleted')}: ${apart(deleting.name)}`, 'success')
              return deleted
            }}
          >
            <p className="text-slate-700">{fixedAssetText(lang, 'delete_note')}</p>
          </Form>
        </Modal>
      )}
    </div>
  )
}

const assetColumns = (t: Translate, lang: Lang): ReportColumn<ListedAsset>[] => {
  const money = { type: 'money', total: 'sum' } as const
  return [
    {
      key: 'name',
      label: t('fa_name'),
      strong: true,
      text: ({ name, category }) => [name, category].filter(Boolean).join(' — '),
      render: ({ name, category }, lang) => (
        <span dir={lang === 'en' ? 'ltr' : 'rtl'} className="grid justify-items-start">
          <bdi>{name}</bdi>
          {category && <bdi className="font-normal text-slate-500 text-xs">{category}</bdi>}
        </span>
      ),
    },
    { key: 'acquisition_date', label: t('fa_acq_date'), type: 'date', ltr: true, card: 'plain' },
    { key: 'cost', label: t('fa_cost'), ...money },
    { key: 'monthly', label: t('fa_monthly'), ...money },
    { key: 'accum', label: t('fa_accum'), ...money },
    { key: 'nbv', label: t('fa_nbv'), ...money, strong: true },
    { key: 'centre', label: t('cost_center'), card: 'none' },
    statusColumn(ASSET_STATUSES, lang),
  ]
}
