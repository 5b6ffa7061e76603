import { useMemo, useState } from 'react'
import type { Rfq, RfqQuote } from '../../foundation/backend/schema'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { Notice } from '../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { StatusBadge } from '../../foundation/records/statuses'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { joinNames } from '../../foundation/text/joinNames'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, formatMoney, num } from '../../foundation/text/numbers'
import { type RankedQuote, rankQuotes } from './quotes'
import type { SourcingSteps } from './sourcingSteps'
import { SOURCING_STATUSES, sourcingText } from './texts'

interface QuoteComparisonProps {
  rfq: Rfq
  /** Those for this request, the newest first. */
  quotes: RfqQuote[]
  canApprove: boolean
  onAward: SourcingSteps['awardQuote']
  onClose: () => void
}

/** The quotes for one request beside each other, the best first. */
export function QuoteComparison({ rfq, quotes, canApprove, onAward, onClose }: QuoteComparisonProps) {
  const { lang } = useLanguage()
  const [awarding, setAwarding] = useState(false)
  const { ranked, incomparable } = useMemo(() => rankQuotes(quotes), [quotes])
  const columns = useMemo(() => quoteColumns(lang), [lang])

  async function award(quote: RfqQuote) {
    setAwarding(true)
    const awarded = await onAward(quote)
    setAwarding(false)
    if (awarded) onClose()
  }
  const awardButton = (quote: RankedQuote) =>
    quote.unpriced > 0 ? (
      <RowConfirmButton
        testId="quote-award"
        label={sourcingText(lang, 'award')}
        question={fillTemplate(sourcingText(lang, 'left_out'), { names: unpricedNames(quote, lang) })}
        disabled={awarding}
        onConfirm={() => award(quote)}
      />
    ) : (
      <StepButton
        testId="quote-award"
        disabled={awarding}
        onStep={() => award(quote)}
        look={`${secondaryBtnCls} ${compactBtnCls}`}
      >
        {sourcingText(lang, 'award')}
      </StepButton>
    )

  return (
    <div data-testid="quote-compare" className="grid grid-cols-1 gap-3">
      <ReportTable
        columns={columns}
        rows={ranked}
        noExport
        empty={sourcingText(lang, 'no_quotes')}
        rowTestId="quote-row"
        rowClass={({ best }) => (best ? 'bg-emerald-50' : undefined)}
        rowActions={quote => {
          if (quote.id === rfq.awarded_quote_id) return <StatusBadge of={SOURCING_STATUSES} status="awarded" />
          return rfq.status === 'open' && canApprove ? awardButton(quote) : null
        }}
      />
      {incomparable.length > 0 && (
        <Notice tone="info">
          {sourcingText(lang, 'incomparable')}:{' '}
          {joinNames(
            incomparable.map(
              ({ supplier_name, total, currency_code }) =>
                `${supplier_name} ${formatMoney(total, currency_code ?? undefined)}`,
            ),
            lang,
          )}
        </Notice>
      )}
    </div>
  )
}

const unpricedNames = ({ lines }: RankedQuote, lang: Lang): string =>
  joinNames(
    lines.filter(({ unit_price }) => num(unit_price) <= 0).map(line => line.description || line.item_code),
    lang,
  )

const quoteColumns = (lang: Lang): ReportColumn<RankedQuote>[] => [
  {
    key: 'supplier_name',
    label: sourcingText(lang, 'supplier'),
    strong: true,
    noSort: true,
    text: ({ supplier_name, best }) => (best ? `${supplier_name} (${sourcingText(lang, 'best')})` : supplier_name),
    render: ({ supplier_name, best, unpriced }) => (
      <span dir={lang === 'en' ? 'ltr' : 'rtl'} className="block">
        <span className="flex flex-wrap items-center gap-2">
          <bdi>{supplier_name}</bdi>
          {best && <Badge tone="good" text={sourcingText(lang, 'best')} />}
        </span>
        {unpriced > 0 && (
          <span className="block text-xs font-normal text-amber-900">
            {fillTemplate(sourcingText(lang, 'unpriced'), { n: unpriced })}
          </span>
        )}
      </span>
    ),
  },
  {
    key: 'delivery_days',
    label: sourcingText(lang, 'lead_time'),
    type: 'num',
    noSort: true,
    value: ({ delivery_days }) => delivery_days,
    render: ({ delivery_days }) => (delivery_days === null ? '—' : formatInt(delivery_days)),
  },
  {
    key: 'total',
    label: sourcingText(lang, 'total'),
    type: 'money',
    strong: true,
    noSort: true,
    value: ({ total }) => total,
    currency: ({ currency_code }) => currency_code,
    render: ({ total, currency_code }) => formatMoney(total, currency_code ?? undefined),
  },
]
