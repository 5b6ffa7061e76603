import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { editionOf } from '../../foundation/backend/edition'
import type { FixedAsset } from '../../foundation/backend/schema'
import { useCompanySettings, useCostCentres, useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState } from '../../foundation/backend/useTenantTable'
import { monthKey } from '../../foundation/charts/series'
import { riyadhDate, todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import type { AssetSale } from './DisposalForm'
import { type DepreciationLine, isMonth } from './depreciation'
import { FixedAssetsScreen } from './FixedAssetsScreen'
import { postDepreciationRuns } from './postDepreciationRuns'

export function FixedAssetsMount() {
  const { access } = useWorkspace()
  const assets = useSharedTable('fixed_assets')
  const settings = useCompanySettings()
  const thisMonth = monthKey(todayISO())
  const [month, setMonth] = useState(thisMonth)
  const posted = useFigures('posted_depreciation', { p_periods: isMonth(month) ? [thisMonth, month] : [thisMonth] })
  const earlier = useFigures('open_depreciation', { p_before: isMonth(month) ? month : thisMonth })
  const retry = () => Promise.all([posted.retry(), earlier.retry()])
  useCostCentres()

  async function post(lines: DepreciationLine[], period: string) {
    const count = await postDepreciationRuns(lines, period)
    // Also after a failure: somebody else may have been faster, or the answer was lost.
    await retry()
    return count
  }

  /** An asset brings its open months along, and its sale posts them. */
  const then = async <Saved,>(saving: Promise<Saved>) => {
    const saved = await saving
    if (saved) retry()
    return saved
  }
  const change = (save: Parameters<typeof assets.changeRow>[0]) => then(assets.changeRow(save))

  const dispose = (asset: FixedAsset, sale: AssetSale | null) => {
    const { edition } = editionOf()
    return change(async () => {
      const { data, error } = await supabase.rpc('dispose_asset', {
        p_id: asset.id,
        p_amount: sale?.amount ?? null,
        p_method: sale?.method ?? null,
        p_vat: sale?.vat ?? 0,
        p_terminal: sale?.terminal || null,
        p_edition: edition,
      })
      if (error) throw error
      return data
    })
  }

  const takeBack = ({ id }: FixedAsset) =>
    change(async () => {
      const { data, error } = await supabase.rpc('take_back_disposal', { p_id: id })
      if (error) throw error
      return data
    })

  /** One of a closed month stays. */
  async function cancel({ id }: FixedAsset) {
    let left: FixedAsset[] = []
    const cancelled = await assets.deleteRow(id, async () => {
      const { data, error } = await supabase.rpc('cancel_asset', { p_id: id })
      if (error) throw error
      left = data
    })
    if (cancelled) assets.takeRows(left)
    return cancelled
  }

  return (
    <FixedAssetsScreen
      assets={assets.rows}
      since={settings?.created_at ? riyadhDate(settings.created_at) : undefined}
      {...listState(assets)}
      {...((posted.failed || earlier.failed) && { onRetry: retry })}
      runs={earlier.figures && posted.figures}
      earlier={earlier.figures ?? []}
      month={month}
      onMonth={setMonth}
      onAdd={asset => then(assets.insertRow(asset))}
      onDispose={dispose}
      onTakeBack={takeBack}
      onDelete={asset => then(cancel(asset))}
      returnsMoney={access.approvals.includes('finance')}
      onPost={post}
    />
  )
}
