/*
 * Turns the sums that the database answers and the aging rows of debts into one flat object of
 * figures, with a list of insights beside them. Three helpers work out their parts independently:
 * sales, quotations and debts. salesFigures merges the parts, and only then does insightsOf hold
 * them against fixed thresholds, because some insights need the figures after rounding. Nothing is
 * fetched or kept here, and each share is worked out only where its divisor isn't zero.
 */
import { debtSums } from '../../accounting/debtAging/agingSummary'
import type { AgingRow } from '../../accounting/debtAging/jsonColumns'
import { monthsUpTo } from '../../foundation/charts/series'
import type { Insight } from '../../foundation/dashboard/insights'
import { roundCents } from '../../foundation/text/numbers'
import type { SalesSums } from './jsonColumns'

type SalesInsight = Insight<
  'drop' | 'growth' | 'forecast' | 'concentration' | 'conversion' | 'overdue' | 'old' | 'dormant' | 'credit' | 'steady'
>

/** A step of what was offered to what was sold. */
interface Stage {
  name: 'quotes' | 'sent' | 'won' | 'invoiced'
  value: number
}

/** What the dashboard of sales shows, from the sums that the database answers and from what customers owe. */
export function salesFigures(sums: SalesSums, debts: readonly AgingRow[]) {
  // A key that two parts had in common would silently take the value of the later one, so a new
  // figure needs a name that no other part uses.
  const figures = { ...soldFigures(sums), ...quoteFigures(sums), ...debtFigures(debts) }
  return { ...figures, insights: insightsOf(figures, sums) }
}

function soldFigures({ today, months, year, ...others }: SalesSums) {
  // Nobody may have paid on credit, and then the mix has no such entry. The value is set against
  // the number of invoices below, so creditShare counts invoices and not money: 30 of 50 give 60.
  const onCredit = year.payMix.find(({ name }) => name === 'credit')?.value ?? 0
  // Those whom a till calls by one name are many.
  const largest = year.ranked.find(({ registered }) => registered)
  // The largest is the first registered one in year.ranked, so that list has to come with the
  // highest value first. With 420 of 1000 sold, topShare is 42; without sales or without a
  // registered customer it is 0.
  return {
    ...monthsUpTo(today, months),
    yearSales: year.sales,
    avgInvoice: year.invoices ? roundCents(year.sales / year.invoices) : 0,
    ranked: year.ranked,
    largest,
    topShare: year.sales && largest ? Math.round((largest.value / year.sales) * 100) : 0,
    payMix: year.payMix,
    creditShare: year.invoices ? Math.round((onCredit / year.invoices) * 100) : 0,
    monthInvoices: others.monthInvoices,
    weekdays: others.weekdays,
    customers: others.customers,
    recent: others.latest,
  }
}

function quoteFigures({ quotes, expiredQuotes, openOrders, year }: SalesSums) {
  // A status that is missing from the sums counts as 0.
  const { draft = 0, sent = 0, accepted = 0, rejected = 0, expired = 0, converted = 0 } = quotes
  const won = accepted + converted
  // Drafts and sent quotations are still open and don't count here. With 2 drafts, 3 sent, 4
  // accepted, 1 converted, 2 rejected and 3 expired, won is 5, decided 10, all 15 and the
  // conversion 50.
  const decided = won + rejected + expired
  const all = draft + sent + decided
  // Without quotations the funnel keeps this single step of 0.
  const funnel: Stage[] = [{ name: 'quotes', value: all }]
  if (all > 0) {
    funnel.push(
      { name: 'sent', value: all - draft },
      { name: 'won', value: won },
      { name: 'invoiced', value: year.invoices },
    )
  }
  // A conversion of null means that it can't be told, which differs from 0, where quotations were
  // decided and none was won. insightsOf leaves out the null.
  return {
    openQuotes: draft + sent,
    expiredQuotes,
    openOrders,
    // Two quotations tell nothing yet.
    conversion: all >= 3 && decided > 0 ? Math.round((won / decided) * 100) : null,
    funnel,
  }
}

function debtFigures(debts: readonly AgingRow[]) {
  const { total: receivables, buckets: aging, overdue, old } = debtSums(debts)
  return { receivables, aging, overdue, old, debtors: debts.length }
}

/**
 * Derived from what the helpers return, so a figure added there can be read by insightsOf without
 * being declared again.
 */
type Figures = ReturnType<typeof soldFigures> & ReturnType<typeof quoteFigures> & ReturnType<typeof debtFigures>

/** What the figures mean for whoever sells. */
function insightsOf(figures: Figures, { year, dormant, invoices }: SalesSums): SalesInsight[] {
  const { thisMonth, lastMonth, monthChange, paceChange, forecast, largest, topShare, conversion, creditShare } =
    figures
  const { receivables, overdue, old } = figures
  const insights: SalesInsight[] = []
  // The sign is turned for the text: a change of -20 is told as a drop of 20.
  if (paceChange !== null && paceChange <= -15) insights.push({ id: 'drop', tone: 'risk', params: { n: -paceChange } })
  if (monthChange !== null && monthChange >= 15)
    insights.push({ id: 'growth', tone: 'good', params: { n: monthChange } })
  if (forecast !== null && thisMonth > 0) {
    // A forecast that just equals last month is still good.
    const tone = forecast >= lastMonth ? 'good' : 'info'
    insights.push({ id: 'forecast', tone, params: { v: forecast, p: lastMonth } })
  }
  // Of two customers one has at least half of what both bought, so a high share says something
  // only from three on.
  if (year.customers >= 3 && largest && topShare >= 40)
    insights.push({ id: 'concentration', tone: 'warn', params: { name: largest.name, n: topShare } })
  if (conversion !== null)
    insights.push({ id: 'conversion', tone: conversion < 30 ? 'warn' : 'good', params: { n: conversion } })
  // The exact ratio decides, not the rounded one: 246 of 1000 is told nowhere, although it would
  // round to 25.
  if (receivables > 0 && overdue / receivables >= 0.25) {
    const n = Math.round((overdue / receivables) * 100)
    insights.push({ id: 'overdue', tone: 'risk', params: { n, v: overdue } })
  }
  if (old > 0) insights.push({ id: 'old', tone: 'risk', params: { v: Math.round(old) } })
  if (dormant > 0) insights.push({ id: 'dormant', tone: 'info', params: { n: dormant } })
  if (creditShare >= 60) insights.push({ id: 'credit', tone: 'warn', params: { n: creditShare } })
  // Has to stay last, since it asks whether any insight came before it. Without invoices the list
  // may stay empty.
  if (insights.length === 0 && invoices > 0) insights.push({ id: 'steady', tone: 'good' })
  return insights
}
