import { roundCents } from '../../foundation/charts/series'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import type { Lang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt } from '../../foundation/text/numbers'
import type { CycleFigures } from './cycleFigures'
import { diagnosisText, driverText } from './texts'

type Tone = 'good' | 'info' | 'warn'

export interface DiagnosisRule {
  id: string
  tone: Tone
  text: string
  detail?: string
}

export interface Driver {
  key: (typeof DRIVERS)[number]
  label: string
  prev: number
  cur: number
  /** What it did to the net profit. */
  contribution: number
}

export interface MonthDiagnosis {
  headline: { tone: Tone; text: string; detail?: string }
  rules: DiagnosisRule[]
  /** What moved the profit most comes first. */
  drivers: Driver[]
  /** What the net profit changed by. */
  delta: number
}

interface DiagnosisOptions {
  lang?: Lang
  /** How an amount reads. */
  fmt: (amount: number) => string
}

const DRIVERS = ['sales', 'returns', 'purchases', 'opex', 'misc', 'liabilities'] as const

/** The growth in percent; null without anything that could grow. */
export const growthPercent = (now: number, before: number): number | null =>
  before > 0 ? ((now - before) / before) * 100 : null

/** A percentage without its sign. */
export const percentText = (percent: number | null): string => formatInt(Math.round(Math.abs(percent ?? 0) * 10) / 10)

/** A change with its sign, in order also inside Arabic text. */
export const signedText = (change: number, textOf: (size: number) => string): string =>
  ltr(`${change > 0 ? '+' : change < 0 ? '−' : ''}${textOf(Math.abs(change))}`)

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
