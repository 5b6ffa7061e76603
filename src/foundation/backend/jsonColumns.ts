import type { StaffPermissions } from '../access/permissions'
import type { AdDesign } from '../ads/design'
import type { InvoicePage } from '../reference/invoicePaging'
import type { InvoiceLine } from '../tax/invoiceMaths'
import type { CashboxMovement, InventoryItem, InvoiceNote, SalesInvoice } from './schema'

/** Forms store what was typed, so a number can stand as text. */
type Figure = number | string

interface ItemQuantity {
  item_code: string
  qty: Figure
}

interface FileReference {
  path: string
  name: string
  mime: string
  size: number
}

interface RequestStage {
  key: string
  department: 'hr' | 'warehouse' | 'finance' | 'owner'
  label_ar: string
  label_en: string
  sla_hours?: number
}

/** What a document changes of an item's stock: differences, added to what the item has by then. */
interface StockChange {
  id: string
  qty?: number
  warehouses?: Record<string, number>
  /** What each received piece cost; moves the item's average. */
  unit_cost?: number
}

/** A document of the sales, stored together with its money and its goods. */
interface PostedDocument<Document> {
  document: Document
  movements: CashboxMovement[]
  items: InventoryItem[]
}

/**
 * What the JSON columns of the tables hold, and the JSON arguments and answers of the procedures.
 * `npm run types` reads the names from here; what isn't listed is typed as unknown.
 */
export interface JsonColumns {
  'invoices.items': (InvoiceLine & { serial_no?: string; serial_id?: string; price_overridden?: boolean })[]
  'invoice_notes.items': (InvoiceLine & { serial_no?: string })[]
  'purchases.items': InvoiceLine[]
  'purchase_orders.items': InvoiceLine[]
  'purchase_requisitions.lines': InvoiceLine[]
  'rfq_quotes.lines': InvoiceLine[]
  'sales_orders.lines': { id: string; description: string; qty: Figure; unit_price: Figure; tax_rate: Figure }[]
  'sales_deliveries.lines': { id: string; qty: Figure }[]
  'sales_quotes.lines': { description: string; qty: Figure; price: Figure }[]
  'inventory.stock_by_warehouse': Record<string, number>
  'price_lists.items': { code: string; name: string; price: Figure }[]
  'stocktakes.lines': {
    item_id: string
    code: string
    name: string
    system_qty: number
    counted_qty: number
    cost: number
  }[]
  'goods_receipts.lines': { item_code: string; name: string; ordered: number; received: number; damaged: number }[]
  'purchase_returns.lines': (ItemQuantity & { unit_cost: Figure })[]
  'sales_returns.lines': (ItemQuantity & { line_id: string; description: string; max: number })[]
  'shipments.events': { status: string; date: string; note: string; by: string }[]
  'shipments.docs': Record<string, boolean>
  'crm_deals.interactions': { type: 'call' | 'email' | 'meeting'; note: string; date: string }[]
  'payroll.details': {
    employee_id: string
    name: string
    cost_center_id?: string | null
    net: number
    gosi_employee: number
    gosi_employer: number
    absences: number
    advance_deduction: number
    bonus: number
    penalty: number
    overtime: number
    overtime_minutes: number
    late_deduction: number
  }[]
  'employees.permissions': StaffPermissions
  'staff_logins.permissions': StaffPermissions
  'employee_offboardings.clearance': {
    key: 'custody' | 'handover' | 'accounts' | 'finance' | 'exit'
    done: boolean
  }[]
  'training_courses.attendees': { employee_id: string; name: string; passed: boolean }[]
  'hr_requests.items': {
    item_code?: string
    item_name?: string
    description?: string
    qty: Figure
    est_price?: Figure
  }[]
  'hr_requests.meta': Record<string, string>
  'request_types.stages': RequestStage[]
  'requests.stages_snapshot': RequestStage[]
  'requests.payload': Record<string, unknown>
  'domain_events.payload': {
    target_module: string
    number: string
    type_code: string
    amount: number | null
    requester_name: string
  }
  'project_tasks.depends_on': string[]
  'project_tasks.tags': string[]
  'announcements.attachments': FileReference[]
  'milestones.template_data': { name: string; position: string; department: string; message: string; date: string }
  'platform_settings.publisher_info': Record<string, string>
  'ads.design': AdDesign
  'audit_log.old_values': Record<string, unknown>
  'audit_log.new_values': Record<string, unknown>
  demo_status: { eligible: boolean; loaded: boolean; was_cleared: boolean }
  'inventory_apply.p_changes': StockChange[]
  invoices_page: InvoicePage
  'post_invoice.p_invoice': Record<string, unknown>
  post_invoice: PostedDocument<SalesInvoice>
  'post_invoice_note.p_note': Record<string, unknown>
  post_invoice_note: PostedDocument<InvoiceNote>
  'post_journal_entry.p_lines': { account: string; debit: number; credit: number; cost_center_id?: string }[]
}
