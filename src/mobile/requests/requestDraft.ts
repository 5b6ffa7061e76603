import { initialFields, type RequestKindKey, requestKind } from '../../foundation/collaboration/requestKinds'
import { todayISO } from '../../foundation/text/dates'
import { amountText } from '../../foundation/text/numbers'
import type { RequestPrefill } from './requestKinds'

export interface DraftLine {
  id: number
  description: string
  qty: string
  est_price: string
  /** Of an item in stock. */
  code?: string
  uom?: string
}

/** A request as it is typed. */
export interface RequestDraft {
  note: string
  from: string
  to: string
  amount: string
  lines: DraftLine[]
  /** What its kind asks for besides. */
  fields: Record<string, string>
}

/** A figure from the phone's keypad, whose point is a comma in some languages. */
export const typedFigure = (text: string): string => amountText(text.replace(/[,،]$/, '.')).replace('-', '')

/** Drafts that were kept hold lines of an earlier visit. */
let lineCount = Date.now()
export const newLine = (line: Partial<DraftLine> = {}): DraftLine => ({
  id: ++lineCount,
  description: '',
  qty: '1',
  est_price: '',
  ...line,
})

export function newDraft(kind: RequestKindKey, prefill?: RequestPrefill): RequestDraft {
  const today = todayISO()
  const fields = initialFields(kind, today)
  for (const key of ['iqama_no', 'iqama_expiry'] as const) if (key in fields) fields[key] = prefill?.[key] ?? ''
  return { note: prefill?.note ?? '', amount: '', from: today, to: today, lines: [newLine()], fields }
}

/** The draft as the server reads it, which judges what is missing. */
export function requestBody(type: RequestKindKey, draft: RequestDraft): object {
  const { fields, amount, lines, ...rest } = draft
  const kind = requestKind(type)
  return {
    ...rest,
    // The places of a trip are sent by the names of the dates.
    ...Object.fromEntries((kind.fields ?? []).map(({ key, onPhone }) => [onPhone?.key ?? key, fields[key]])),
    amount: amount === '' ? undefined : Number(amount),
    lines: lines
      .filter(({ code, description }) => code || description.trim())
      .map(({ code, description, qty, est_price }) => ({
        code,
        description: description.trim(),
        qty: Number(qty),
        ...(kind.lines === 'purchases' && { est_price: Number(est_price) }),
      })),
  }
}

export interface StockItem {
  code: string
  name: string
  uom: string | null
}

/** The lines with an item from the stock, which stands there once. */
export const withStockItem = (lines: DraftLine[], { code, name, uom }: StockItem): DraftLine[] =>
  lines.some(line => line.code === code)
    ? lines
    : [
        ...lines.filter(line => line.code || line.description.trim()),
        newLine({ code, description: name, uom: uom ?? undefined }),
      ]
