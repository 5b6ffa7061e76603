import { todayISO } from '../../foundation/text/dates'
import { amountText } from '../../foundation/text/numbers'
import type { RequestKindKey, RequestPrefill } from './requestKinds'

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
  kind: 'annual' | 'emergency'
  from: string
  to: string
  amount: string
  iqama_no: string
  iqama_expiry: string
  location?: string
  priority: 'low' | 'normal' | 'urgent'
  start?: string
  destination?: string
  trip_date: string
  purpose?: string
  lines: DraftLine[]
}

/** A figure from the phone's keypad, whose point is a comma in some languages. */
export const typedFigure = (text: string): string => amountText(text.replace(/[,،]$/, '.')).replace('-', '')

/** Drafts that were kept hold lines of an earlier visit. */
let lineCount = Date.now()
export const newLine = (line: Partial<DraftLine> = {}): DraftLine => ({
  ...{ id: ++lineCount, description: '', qty: '1', est_price: '' },
  ...line,
})

export function newDraft(prefill?: RequestPrefill): RequestDraft {
  const today = todayISO()
  return {
    note: prefill?.note ?? '',
    iqama_no: prefill?.iqama_no ?? '',
    iqama_expiry: prefill?.iqama_expiry ?? '',
    ...{ kind: 'annual', from: today, to: today, amount: '', priority: 'normal', trip_date: today, lines: [newLine()] },
  }
}

/** The draft as the server reads it, which judges what is missing. */
export function requestBody(type: RequestKindKey, draft: RequestDraft): object {
  const { start, destination, amount, lines, ...rest } = draft
  return {
    ...rest,
    ...(type === 'vehicle' && { from: start, to: destination }),
    amount: amount === '' ? undefined : Number(amount),
    lines: lines
      .filter(({ code, description }) => code || description.trim())
      .map(({ code, description, qty, est_price }) => ({
        ...{ code, description: description.trim(), qty: Number(qty) },
        ...(type === 'purchase_request' && { est_price: Number(est_price) }),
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
