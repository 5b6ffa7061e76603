import { growthPercent, percentText, signedText } from '../../foundation/charts/monthChanges'
import type { DiagnosisDriver, DiagnosisRule, MonthDiagnosis } from '../../foundation/dashboard/monthDiagnosis'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import type { Lang } from '../../foundation/text/language'
import { roundCents } from '../../foundation/text/numbers'
import type { CycleFigures } from './cycleFigures'
import { diagnosisText, driverText } from './texts'

type Driver = DiagnosisDriver<(typeof DRIVERS)[number]>

interface DiagnosisOptions {
  lang?: Lang
  /** How an amount reads. */
  fmt: (amount: number) => string
}

const DRIVERS = ['sales', 'returns', 'purchases', 'opex', 'misc', 'liabilities'] as const

/** Why the net profit of a month differs from that of the month before. */
export function diagnoseMonth(
  current: CycleFigures,
  previous: CycleFigures,
  { lang = 'ar', fmt }: DiagnosisOptions,
): MonthDiagnosis {
  const say = (key: Parameters<typeof diagnosisText>[1], values?: Record<string, string>) =>
    fillTemplate(diagnosisText(lang, key), values)
  const delta = roundCents(current.net - previous.net)
  const hasPrevious = DRIVERS.some(key => previous[key] !== 0)

  const drivers = DRIVERS.map((key): Driver => {
    const [prev, cur] = [previous[key], current[key]]
    return {
      key,
      label: driverText(lang, key),
      prev,
      cur,
      contribution: roundCents(key === 'sales' ? cur - prev : prev - cur),
    }
  }).sort((one, other) => Math.abs(other.contribution) - Math.abs(one.contribution))

  const percent = previous.net === 0 ? null : (delta / Math.abs(previous.net)) * 100
  const [top] = drivers
  const headline = {
    tone: delta > 0 ? 'good' : delta < 0 ? 'warn' : 'info',
    text: say('head', {
      verb: say(delta > 0 ? 'up' : delta < 0 ? 'down' : 'flat'),
      a: fmt(previous.net),
      b: fmt(current.net),
      pct: percent === null ? '' : ` (${signedText(percent, size => `${percentText(size)}%`)})`,
    }),
    detail: delta === 0 ? undefined : say('topDriver', { label: top.label, v: signedText(top.contribution, fmt) }),
  } satisfies MonthDiagnosis['headline']

  function stockBuilding(): DiagnosisRule | undefined {
    const [before, now] = [previous.purchases, current.purchases]
    if (delta >= 0 || now <= before) return undefined
    const detail = say('r1d', { a: fmt(before), b: fmt(now), d: fmt(now - before) })
    // Beside something that cost more, new goods aren't what brought the profit down.
    const worst = drivers.find(({ contribution }) => contribution < 0)
    if (worst?.key !== 'purchases' && worst?.key !== 'sales') return undefined
    if (current.sales >= previous.sales) return { id: 'asset_conversion', tone: 'warn', text: say('r1'), detail }
    const growth = growthPercent(now, before)
    const pw = growth === null ? say('pwMoney', { p: fmt(now) }) : say('pwPercent', { p: percentText(growth) })
    const s = percentText(growthPercent(current.sales, previous.sales))
    return { id: 'asset_conversion_mixed', tone: 'warn', text: say('r1b', { s, pw }), detail }
  }

  function payroll(): DiagnosisRule | undefined {
    if (current.payroll <= previous.payroll) return undefined
    if (previous.payroll <= 0)
      return { id: 'payroll_first', tone: 'info', text: say('r2c', { v: fmt(current.payroll) }) }
    const x = percentText(growthPercent(current.payroll, previous.payroll))
    return current.headcount > previous.headcount || current.hires > 0
      ? { id: 'payroll_hiring', tone: 'info', text: say('r2', { x }) }
      : { id: 'payroll_other', tone: 'info', text: say('r2b', { x }) }
  }

  function governmentFees(): DiagnosisRule | undefined {
    if (current.govFees <= 0) return undefined
    return delta < 0 && current.govFees > previous.govFees
      ? { id: 'annual_fees', tone: 'warn', text: say('r3') }
      : { id: 'annual_fees_info', tone: 'info', text: say('r3b', { v: fmt(current.govFees) }) }
  }

  const rules = [stockBuilding(), payroll(), governmentFees()].filter(rule => rule !== undefined)
  if (rules.length === 0) rules.push({ id: 'stable', tone: 'good', text: say(hasPrevious ? 'stable' : 'noPrev') })
  else if (!hasPrevious) rules.push({ id: 'no_prev', tone: 'info', text: say('noPrev') })
  return { headline, rules, drivers, delta }
}
