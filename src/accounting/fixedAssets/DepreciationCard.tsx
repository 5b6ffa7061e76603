import { LoaderCircle } from 'lucide-react'
import { type Ref, useMemo, useState } from 'react'
import type { DepreciationRun, FixedAsset } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { StepButton } from '../../foundation/forms/StepButton'
import { Notice } from '../../foundation/kit/notices/Notice'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, roundMoney, SAR, toLatinDigits } from '../../foundation/text/numbers'
import { readMonth } from '../../foundation/text/typedDates'
import { type DepreciationLine, depreciationRunLines, isMonth, type OpenDepreciation } from './depreciation'
import { fixedAssetText } from './texts'

interface DepreciationCardProps {
  assets: FixedAsset[]
  /** Null until it is known what is posted for the month. */
  runs: Pick<DepreciationRun, 'asset_id' | 'period'>[] | null
  /** What isn't posted of the months before. */
  earlier: readonly OpenDepreciation[]
  month: string
  onMonth: (month: string) => void
  onPost: (lines: DepreciationLine[], month: string) => Promise<unknown>
  ref?: Ref<HTMLDivElement>
}

/** Posts what the assets lose in a month, and what nobody has posted of those before. */
export function DepreciationCard({ assets, runs, earlier, month, onMonth, onPost, ref }: DepreciationCardProps) {
  const { t, lang } = useLanguage()
  const [posting, setPosting] = useState(false)
  const { lines, skipped, total, before } = useMemo(() => {
    const due = depreciationRunLines(assets, runs ?? [], month)
    const ofMonth = new Set(due.lines.map(({ asset }) => asset.id))
    const open = isMonth(month) ? earlier.filter(({ amount }) => amount > 0) : []
    const amounts = new Map(open.map(({ asset_id, amount }) => [asset_id, amount]))
    const behind = assets
      .filter(({ id }) => amounts.has(id) && !ofMonth.has(id))
      .map(asset => ({ asset, amount: amounts.get(asset.id) ?? 0 }))
    const before = roundMoney(open.reduce((sum, { amount }) => sum + amount, 0))
    return { ...due, lines: [...due.lines, ...behind], total: roundMoney(due.total + before), before }
  }, [assets, runs, earlier, month])
  const closed = roundMoney(earlier.reduce((sum, asset) => sum + asset.closed, 0))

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
              onChange={({ target }) => {
                const typed = toLatinDigits(target.value).trim()
                // January can still become October.
                onMonth((/\d\d$/.test(typed) && readMonth(typed)) || typed)
              }}
              className={inputCls}
            />
          </FieldLabel>
          <StepButton
            testId="dep-post"
            disabled={posting || !runs || !isMonth(month) || lines.length === 0}
            onStep={post}
            look={secondaryBtnCls}
          >
            {posting && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {t('fa_post')}
          </StepButton>
          <p className="py-2 text-slate-700 text-sm">
            {t('fa_run_total')}:{' '}
            <strong data-testid="dep-total" className="font-semibold text-slate-900">
              {runs ? SAR(total) : '—'}
            </strong>
            {runs && ` · ${fillCounts(t('fa_assets_count'), { n: lines.length })}`}
            {before > 0 && ` · ${fillTemplate(fixedAssetText(lang, 'earlier'), { v: SAR(before) })}`}
            {skipped.length > 0 && ` · ${formatInt(skipped.length)} ${t('fa_already')}`}
          </p>
        </div>
        {closed > 0 && (
          <Notice tone="warn" testId="dep-closed" className="mt-3">
            {fillTemplate(fixedAssetText(lang, 'closed'), { v: SAR(closed) })}
          </Notice>
        )}
        <p className="mt-3 text-slate-500 text-xs leading-5">
          {t('fa_noncash_note')} {fixedAssetText(lang, 'by_itself')}
        </p>
      </DashCard>
    </div>
  )
}
