import { LoaderCircle } from 'lucide-react'
import { type Ref, useMemo, useState } from 'react'
import type { DepreciationRun, FixedAsset } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR, toLatinDigits } from '../../foundation/text/numbers'
import { type DepreciationLine, depreciationRunLines, isMonth } from './depreciation'
import { fixedAssetText } from './texts'

interface DepreciationCardProps {
  assets: FixedAsset[]
  /** Null until it is known what is posted for the month. */
  runs: Pick<DepreciationRun, 'asset_id' | 'period'>[] | null
  month: string
  onMonth: (month: string) => void
  onPost: (lines: DepreciationLine[], month: string) => Promise<unknown>
  ref?: Ref<HTMLDivElement>
}

/** Posts what the assets lose in a month. */
export function DepreciationCard({ assets, runs, month, onMonth, onPost, ref }: DepreciationCardProps) {
  const { t, lang } = useLanguage()
  const [posting, setPosting] = useState(false)
  const { lines, skipped, total } = useMemo(
    () => depreciationRunLines(assets, runs ?? [], month),
    [assets, runs, month],
  )

  async function post() {
    setPosting(true)
    try {
      await onPost(lines, month)
    } finally {
      setPosting(false)
    }
  }

  return (
    <div ref={ref}>
      <DashCard testId="dep-run" title={t('fa_run_title')}>
        <p className="mb-3 text-slate-600 text-sm">{t('fa_run_hint')}</p>
        <div className="flex flex-wrap items-end gap-x-4 gap-y-3">
          <FieldLabel label={t('fa_month')} className="mb-0! w-32">
            <input
              dir="ltr"
              inputMode="numeric"
              autoComplete="off"
              placeholder="2026-09"
              data-testid="dep-month"
              value={month}
              onChange={({ target }) => onMonth(toLatinDigits(target.value).trim())}
              className={inputCls}
            />
          </FieldLabel>
          <button
            type="button"
            data-testid="dep-post"
            disabled={posting || !runs || !isMonth(month) || lines.length === 0}
            onClick={post}
            className={secondaryBtnCls}
          >
            {posting && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {t('fa_post')}
          </button>
          <p className="py-2 text-slate-700 text-sm">
            {t('fa_run_total')}:{' '}
            <strong data-testid="dep-total" className="font-semibold text-slate-900">
              {runs ? SAR(total) : '—'}
            </strong>
            {runs && ` · ${fillCounts(t('fa_assets_count'), { n: lines.length })}`}
            {skipped.length > 0 && ` · ${formatInt(skipped.length)} ${t('fa_already')}`}
          </p>
        </div>
        <p className="mt-3 text-slate-500 text-xs leading-5">
          {t('fa_noncash_note')} {fixedAssetText(lang, 'by_itself')}
        </p>
      </DashCard>
    </div>
  )
}
