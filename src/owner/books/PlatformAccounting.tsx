import { Landmark } from 'lucide-react'
import { useContext, useState } from 'react'
import { KpiTile } from '../../foundation/dashboard/KpiTile'
import { failureReason, isOutage } from '../../foundation/forms/saveMessages'
import { ModuleWorkspace } from '../../foundation/kit/ModuleWorkspace'
import { Notice } from '../../foundation/kit/Notice'
import { cardCls } from '../../foundation/kit/theme'
import { publisherStore } from '../../foundation/reference/publisher'
import { useStore } from '../../foundation/store'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { formatMoney } from '../../foundation/text/numbers'
import { BOOKS_TABS, type BookTab } from './bookTabs'
import { monthlyFigures, quarterOf, quarterRange, quarterVat } from './monthlyFigures'
import { bookText } from './texts'
import { InvoiceTotalsContext, useBookFigures, useVatEffective } from './useBooks'

const EVERYTHING = {}

/** The operator's own books: how this month does, and their tabs. */
export function PlatformAccounting() {
  const { lang } = useLanguage()
  const [tab, setTab] = useState<BookTab>('invoices')
  const [first, ...others] = (Object.keys(BOOKS_TABS) as BookTab[]).map(key => ({
    key,
    label: bookText(lang, `tab_${key}`),
  }))
  const Panel = BOOKS_TABS[tab]
  const invoices = useBookFigures('platform_invoice_totals', EVERYTHING)
  return (
    <InvoiceTotalsContext value={invoices.figures}>
      <div className="grid grid-cols-1 gap-3">
        <BooksHero problem={invoices.error} />
        <ModuleWorkspace
          testId="acc"
          icon={Landmark}
          title={bookText(lang, 'title')}
          branches={[{ key: 'books', label: bookText(lang, 'title'), tabs: [first, ...others] }]}
          tab={tab}
          onTab={key => setTab(key as BookTab)}
        >
          <Panel key={tab} />
        </ModuleWorkspace>
      </div>
    </InvoiceTotalsContext>
  )
}

/** This month's profit, what customers owe, and the VAT of the quarter. */
function BooksHero({ problem }: { problem: string }) {
  const { lang } = useLanguage()
  const invoices = useContext(InvoiceTotalsContext)
  const publisher = useStore(publisherStore, ({ currentPublisherInfo }) => currentPublisherInfo)
  const p_vat_effective = useVatEffective()
  const today = todayISO()
  const [year, quarter] = [Number(today.slice(0, 4)), quarterOf(today)]
  const { from, to } = quarterRange(year, quarter)
  const months = useBookFigures('platform_month_sums', { p_from: from, p_to: to, p_vat_effective })

  const sums = months.figures ?? []
  const month = monthlyFigures(sums.filter(({ month }) => month === today.slice(0, 7))).total
  const { payable } = quarterVat(sums, year, quarter)
  const missing = problem || months.error
  const pending = missing ? '—' : '…'
  const shown = (amount: number) => (months.figures ? formatMoney(amount) : pending)
  return (
    <>
      <section data-testid="acc-hero" className={`${cardCls} grid grid-cols-1 gap-2 p-3`}>
        <header className="flex flex-wrap items-baseline justify-between gap-x-3 text-slate-600 text-xs leading-5">
          <span className="grid">
            <span className="uppercase">{bookText(lang, 'title')}</span>
            <strong className="font-semibold text-slate-900 text-sm">{publisher[`name_${lang}`]}</strong>
          </span>
          <bdi dir="ltr">{today.slice(0, 7)} · SAR</bdi>
        </header>
        <div className="grid grid-cols-2 gap-2 md:grid-cols-3 xl:grid-cols-5">
          <KpiTile testId="hero-revenue" label={bookText(lang, 'hero_revenue')} value={shown(month.net)} />
          <KpiTile testId="hero-expenses" label={bookText(lang, 'hero_expenses')} value={shown(month.expenses)} />
          <KpiTile
            testId="hero-profit"
            label={bookText(lang, 'hero_profit')}
            value={shown(month.profit)}
            bad={month.profit < 0}
          />
          <KpiTile
            testId="hero-outstanding"
            label={bookText(lang, 'hero_outstanding')}
            value={invoices ? formatMoney(invoices.unpaid) : pending}
          />
          <KpiTile
            testId="hero-vat"
            label={bookText(lang, payable >= 0 ? 'hero_payable' : 'hero_refundable')}
            value={shown(Math.abs(payable))}
            className="max-md:col-span-2"
          />
        </div>
      </section>
      {missing && (
        <Notice tone="warn" testId="acc-sql-missing">
          {isOutage(missing) ? failureReason(missing, lang) : bookText(lang, 'sql_missing')}
          <bdi dir="ltr" className="block text-xs">
            {missing}
          </bdi>
        </Notice>
      )}
    </>
  )
}
