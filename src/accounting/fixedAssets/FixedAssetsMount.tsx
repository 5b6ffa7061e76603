import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { FixedAsset } from '../../foundation/backend/schema'
import { useCompanySettings, useCostCentres, useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState } from '../../foundation/backend/useTenantTable'
import { monthKey } from '../../foundation/charts/series'
import { riyadhDate, todayISO } from '../../foundation/text/dates'
import type { AssetSale } from './DisposalForm'
import { type DepreciationLine, isMonth } from './depreciation'
import { FixedAssetsScreen } from './FixedAssetsScreen'
import { postDepreciationRuns } from './postDepreciationRuns'

export function FixedAssetsMount() {
  const assets = useSharedTable('fixed_assets')
  const { rows: suppliers } = useSharedTable('suppliers')
  const settings = useCompanySettings()
  const thisMonth = monthKey(todayISO())
  const [month, setMonth] = useState(thisMonth)
  const posted = useFigures('posted_depreciation', { p_periods: isMonth(month) ? [thisMonth, month] : [thisMonth] })
  useCostCentres()

  async function post(lines: DepreciationLine[], period: string) {
    const count = await postDepreciationRuns(lines, period)
    // Also after a failure: somebody else may have been faster, or the answer was lost.
    await posted.retry()
    return count
  }

  const dispose = (asset: FixedAsset, sale: AssetSale | null) =>
    assets.changeRow(async () => {
      const { data, error } = await supabase.rpc('dispose_asset', {
        p_id: asset.id,
        p_amount: sale?.amount ?? null,
        p_method: sale?.method ?? null,
        p_vat: sale?.vat ?? 0,
        p_terminal: sale?.terminal || null,
      })
      if (error) throw error
      return data
    })

  const cancel = ({ id }: FixedAsset) =>
    assets.deleteRow(id, async () => {
      const { error } = await supabase.rpc('cancel_asset', { p_id: id })
      if (error) throw error
    })

  return (
    <FixedAssetsScreen
      assets={assets.rows}
      suppliers={suppliers}
      since={settings?.created_at ? riyadhDate(settings.created_at) : undefined}
      {...listState(assets)}
      {...(posted.failed && { onRetry: posted.retry })}
      runs={posted.figures}
      month={month}
      onMonth={setMonth}
      onAdd={assets.insertRow}
      onDispose={dispose}
      onDelete={cancel}
      onPost={post}
    />
  )
}
