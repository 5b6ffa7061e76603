/** A long list by columns: the same place in each array belongs to the same record. Null when there is none. */
export type Columns<Row> = { [Field in keyof Row]: Row[Field][] } | null

/** What the documents of a month come to, in riyals. */
export interface DocumentSum {
  /** Its first day. */
  month: string
  /** What was sent back went to suppliers. */
  kind: 'sales' | 'credit' | 'debit' | 'purchases' | 'sent_back'
  documents: number
  total: number
  vat: number
  /** Of the total. */
  on_credit: number
}

/** An invoice or a bill, in riyals. */
interface ReportedDocument {
  number: string | null
  party: string
  date: string
  method: string
  due: string | null
  /** The supplier's own number. */
  ref: string | null
  status: string
  total: number
  vat: number
}

/** A credit or debit note, or goods that went back to a supplier; in riyals. */
export interface ReportedNote {
  number: string | null
  original: string | null
  date: string
  type: 'credit' | 'debit'
  reason: string | null
  total: number
  /** It takes back an invoice of the same period whole: both are listed, and neither counts. */
  cancels: boolean
}

export interface DocumentsFigures {
  /** How many there are, of every status. The newest are listed. */
  count: number
  rows: Columns<ReportedDocument>
  sums: DocumentSum[]
  /** The largest customers or suppliers. */
  parties: { name: string; value: number }[]
  /** Documents by the way they are paid. */
  methods: { name: string; value: number }[]
  notes: Columns<ReportedNote>
}

/** What moved cash and bank before a period and in it. */
export interface CashSum {
  kind: 'sales' | 'purchases' | 'expenses' | 'other'
  opening: number
  debit: number
  credit: number
}

export interface CustomerSales {
  customer: string
  /** Invoices. */
  count: number
  total: number
  vat: number
  returns: number
  debits: number
}

export interface ProductSales {
  code: string
  name: string
  qty: number
  /** How many sold it. */
  invoices: number
  value: number
}

export interface StockFigures {
  code: string | null
  name: string
  warehouse: string
  received: number
  qty: number
  min: number
  cost: number
  price: number
  /** False of what is sold and never lies in stock, such as a coffee: nothing is missing of it. */
  valued?: boolean
}

export interface ReportedExpense {
  date: string
  description: string
  category: string | null
  method: string | null
  amount: number
}

export interface ExpensesFigures {
  rows: ReportedExpense[]
  categories: { category: string; count: number; amount: number }[]
}

export interface PayrollRunSum {
  id: string
  month: string
  /** Employees; null where the run doesn't say. */
  count: number | null
  /** With the advances that it recovered. */
  total: number
  advances: number
  gosi_employee: number
  gosi_employer: number
  net: number
}

declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    documents_report: DocumentsFigures
    cash_report: CashSum[]
    customer_sales_report: CustomerSales[]
    product_sales_report: ProductSales[]
    stock_report: Columns<StockFigures>
    expenses_report: ExpensesFigures
    payroll_report: PayrollRunSum[]
  }
}
