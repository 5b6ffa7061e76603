/*
 * Compares the totals of two months and explains the change in net earnings as a headline, a list
 * of findings and a ranked list of drivers. Nothing is loaded here: both totals come in already
 * summed. The drivers are worked out before the headline, because it names the first of them. The
 * findings are then added in the order in which they are returned: revenue, all costs, cloud,
 * gateway, liabilities. The closing check asks whether anything was found so far, so a new rule
 * belongs above it.
 */
import { growthPercent, percentText, signedText } from '../../foundation/charts/monthChanges'
import type { DiagnosisRule, MonthDiagnosis } from '../../foundation/dashboard/monthDiagnosis'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import type { Lang } from '../../foundation/text/language'
import { roundCents, SAR } from '../../foundation/text/numbers'
import { COCKPIT_CATEGORIES, type PlatformFlowTotals } from './platformFlows'
import { flowText, PLATFORM_DIAGNOSIS_TEXTS } from './texts'

/**
 * Gets the costs back from revenue and net: 1,000 with a net of 845 gives 155. This holds because
 * sumPlatformFlows makes the net by taking all four cost categories from revenue.
 */
const costsOf = ({ revenue, net }: PlatformFlowTotals): number => roundCents(revenue - net)

/** Why the operator earned more or less in a month than in the one before. */
export function diagnosePlatformMonth(cur: PlatformFlowTotals, prev: PlatformFlowTotals, lang: Lang): MonthDiagnosis {
  const say = (key: Parameters<typeof PLATFORM_DIAGNOSIS_TEXTS>[1], values?: Record<string, string | number>) =>
    fillTemplate(PLATFORM_DIAGNOSIS_TEXTS(lang, key), values)
  const delta = roundCents(cur.net - prev.net)
  const netFell = delta < 0
  // Looks at the categories and not at the net, since a month whose revenue and costs cancel out
  // has a net of 0 and still has data.
  const hasPrevious = COCKPIT_CATEGORIES.some(({ key }) => prev[key] !== 0)

  // A cost counts the other way round: opex going from 0 to 125 contributes −125. That way the
  // contributions add up to delta. Sorting goes by size without the sign, and as the sort is
  // stable, equal sizes keep the cockpit's order.
  const drivers = COCKPIT_CATEGORIES.map(({ key }) => ({
    key,
    label: flowText(lang, key),
    prev: prev[key],
    cur: cur[key],
    contribution: roundCents(key === 'revenue' ? cur[key] - prev[key] : prev[key] - cur[key]),
  })).sort((one, other) => Math.abs(other.contribution) - Math.abs(one.contribution))

  // Dividing by the size of the previous net keeps the sign right after a loss: −80 to −40 is 40 /
  // 80 = +50%. From 0 there is no percentage, and the headline leaves it out.
  const percent = prev.net === 0 ? null : (delta / Math.abs(prev.net)) * 100
  const [top] = drivers
  const headline = {
    tone: delta > 0 ? 'good' : netFell ? 'warn' : 'info',
    text: say('headline', {
      verb: say(delta > 0 ? 'rose' : netFell ? 'fell' : 'unchanged'),
      a: SAR(prev.net),
      b: SAR(cur.net),
      pct: percent === null ? '' : ` (${signedText(percent, size => `${percentText(size)}%`)})`,
    }),
    detail: delta === 0 ? undefined : say('top_driver', { label: top.label, v: signedText(top.contribution, SAR) }),
  } satisfies MonthDiagnosis['headline']

  const payersGrew = cur.payingTenants > prev.payingTenants
  // A phrase and not a sentence: the revenue texts take it in at {payers}.
  const payers = say(
    payersGrew ? 'payers_rose' : cur.payingTenants < prev.payingTenants ? 'payers_fell' : 'payers_equal',
    { p: prev.payingTenants, c: cur.payingTenants },
  )
  const rules: DiagnosisRule[] = []
  const find = (id: string, tone: DiagnosisRule['tone'], text: string) => rules.push({ id, tone, text })

  // Used only where the previous month's revenue was above zero; the other branches give an amount
  // instead.
  const revenueGrowth = percentText(growthPercent(cur.revenue, prev.revenue))
  // Negative revenue is dealt with before any comparison, and −230 is told as 230 taken back.
  // Math.max keeps a climb from −230 to 0 out of the findings, since no revenue has come in yet.
  if (cur.revenue < 0) find('revenue_down', 'warn', say('revenue_taken_back', { v: SAR(-cur.revenue) }))
  else if (cur.revenue < prev.revenue) find('revenue_down', 'warn', say('revenue_down', { x: revenueGrowth, payers }))
  else if (cur.revenue > Math.max(0, prev.revenue)) {
    // After a month at zero or below a percentage would mean nothing, so going from −230 to 1,000
    // reports the 1,000.
    if (prev.revenue <= 0) find('revenue_first', 'good', say('revenue_first', { v: SAR(cur.revenue) }))
    else find('revenue_up', 'good', say(payersGrew ? 'revenue_up_new' : 'revenue_up', { x: revenueGrowth, payers }))
  }
  const costRise = roundCents(costsOf(cur) - costsOf(prev))
  // Costs are named as the cause only if revenue held or grew. When revenue fell too, this finding
  // is left out, however much the costs rose.
  if (netFell && cur.revenue >= prev.revenue && costRise > 0) {
    find('expense_driven', 'warn', say('expense_driven', { v: SAR(costRise) }))
  }
  if (cur.cloud > prev.cloud) {
    const x = percentText(growthPercent(cur.cloud, prev.cloud))
    // A first cloud cost is given as an amount, as there is nothing to measure the rise against.
    // Otherwise the wording depends on whether more subscribers paid.
    if (prev.cloud === 0) find('cloud_first', 'info', say('cloud_first', { v: SAR(cur.cloud) }))
    else find('cloud_up', 'info', say(payersGrew ? 'cloud_up_new' : 'cloud_up', { x }))
  }
  if (cur.gateway > 0) {
    // A fee above zero always gives a finding, but it is a warning only if the net fell and the
    // fee itself rose. A fee that stayed level in a falling month isn't blamed.
    const isReason = netFell && cur.gateway > prev.gateway
    const id = isReason ? 'gateway_warn' : 'gateway_info'
    find(id, isReason ? 'warn' : 'info', say(id, { v: SAR(cur.gateway) }))
  }
  if (cur.liabilities > 0) {
    // The same test as for the gateway, except that the id stays liabilities for both tones.
    const isReason = netFell && cur.liabilities > prev.liabilities
    const text = say(isReason ? 'liabilities_warn' : 'liabilities_info', { v: SAR(cur.liabilities) })
    find('liabilities', isReason ? 'warn' : 'info', text)
  }
  // Having no previous month can stand beside other findings, while stable needs an empty list, so
  // the two can't appear together. A level gateway fee or liability is already a finding and keeps
  // stable away.
  if (!hasPrevious) find('no_prev', 'info', say('no_prev'))
  else if (rules.length === 0) find('stable', 'good', say('stable'))
  return { headline, rules, drivers, delta }
}
