import { fillCounts } from '../text/fillCounts'
import { apart } from '../text/ltr'
import { formatInt, SAR } from '../text/numbers'

/** Something that the figures of a dashboard mean; the id names its sentence. */
export interface Insight<Id extends string = string> {
  id: Id
  tone: 'good' | 'info' | 'warn' | 'risk'
  /** What the sentence names: `v` and `p` are amounts. */
  params?: { n?: number; name?: string; v?: number; p?: number }
}

/** The sentence of an insight, from a text with places for its values. */
export const insightSentence = (template: string, { n, name, v, p }: Insight['params'] = {}): string =>
  fillCounts(template, {
    n: n === undefined ? '' : formatInt(n),
    name: name && apart(name),
    v: v === undefined ? '' : SAR(v),
    p: p === undefined ? '' : SAR(p),
  })
