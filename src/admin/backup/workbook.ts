/*
 * Turns the tables of a company, already read, into the list of sheets of its backup. Cancelled
 * documents are marked first, then each main sheet is made from the marked rows and takes over the
 * worst news about its source tables, and the sheets of further tables follow. All of these are
 * measured before the cover sheets are made, since those report on the measured result. Nothing is
 * read or written here, so the same input can be built again.
 */
import type { FixedAsset, PurchaseReturn } from '../../foundation/backend/schema'
import type { Sheet } from '../../foundation/sheets/workbook/sheet'
import {
  attendanceSheet,
  banksSheet,
  employeesSheet,
  expensesSheet,
  inventorySheet,
  ledgerSheet,
  payrollSheet,
  requestsSheet,
  transfersSheet,
} from './companySheets'
import { infoSheet, schemaSheet, summarySheet } from './coverSheets'
import { dataSheet, measure } from './dataSheet'
import { extraSpecs } from './extraSheets'
import { backupCounts, backupFigures, type GoodsOutside } from './figures'
import type { StoredTable } from './readTables'
import type { BackupMeta, BackupSheetSpec } from './sheetSpec'
import { MAIN_BACKUP_TABLES, type MainKey, type MainRows } from './tables'
import {
  customersSheet,
  dealsSheet,
  markCancelled,
  noteLinesSheet,
  notesSheet,
  orderLinesSheet,
  purchaseLinesSheet,
  purchaseOrdersSheet,
  purchasesSheet,
  salesLinesSheet,
  salesSheet,
  suppliersSheet,
} from './tradeSheets'

/** The sheets of the main tables in their order, each with the tables that it is made of. */
const MAIN_SHEETS: [make: (data: MainRows, returns: PurchaseReturn[]) => BackupSheetSpec, ...from: MainKey[]][] = [
  [ledgerSheet, 'cashbox'],
  [salesSheet, 'invoices'],
  [salesLinesSheet, 'invoices'],
  [notesSheet, 'invoiceNotes'],
  [noteLinesSheet, 'invoiceNotes'],
  [inventorySheet, 'inventory'],
  [transfersSheet, 'inventoryTransfers'],
  [employeesSheet, 'employees'],
  [payrollSheet, 'payroll'],
  [attendanceSheet, 'attendance'],
  [requestsSheet, 'hrRequests'],
  [purchasesSheet, 'purchases'],
  [purchaseLinesSheet, 'purchases'],
  [purchaseOrdersSheet, 'purchaseOrders'],
  [orderLinesSheet, 'purchaseOrders'],
  [expensesSheet, 'expenses'],
  [customersSheet, 'customers', 'invoices', 'invoiceNotes'],
  [suppliersSheet, 'suppliers', 'purchases'],
  [banksSheet, 'bankAccounts'],
  [dealsSheet, 'crmDeals'],
]

export interface BackupWorkbook {
  sheets: Sheet[]
  /** Records on all sheets. */
  total: number
  /** The names of the sheets that lack something. */
  incomplete: string[]
}

/** The workbook of a company's tables, as they were read. */
export function buildBackupWorkbook(tables: Map<string, StoredTable>, meta: BackupMeta): BackupWorkbook {
  // Gives undefined for a table that was not handed in. Below, that means no rows and the status
  // 'ok', so a missing table makes an empty sheet and not an incomplete one.
  const mainTable = (key: MainKey) => tables.get(MAIN_BACKUP_TABLES[key])
  const keys = Object.keys(MAIN_BACKUP_TABLES) as MainKey[]
  // The rows are those of the tables that were asked for by name.
  const stored = Object.fromEntries(keys.map(key => [key, mainTable(key)?.rows ?? []])) as unknown as MainRows
  // Marking comes before anything is made from the rows, so that the sheets, the figures and the
  // counts agree on which documents are cancelled.
  const data = markCancelled(stored)

  const returns = (tables.get('purchase_returns')?.rows ?? []) as unknown as PurchaseReturn[]
  const assets = (tables.get('fixed_assets')?.rows ?? []) as unknown as FixedAsset[]

  const outside = {
    sent: tables.get('ecom_order_fin')?.rows ?? [],
    making: tables.get('mfg_orders')?.rows ?? [],
  } as unknown as GoodsOutside

  const main = MAIN_SHEETS.map(([make, ...from]): BackupSheetSpec => {
    // The first status that is not 'ok' wins. If invoices is 'mismatch' while customers is 'ok',
    // the customers sheet is 'mismatch' too, because its sums rest on both.
    const statuses = from.map(key => mainTable(key)?.status ?? 'ok')
    return { ...make(data, returns), status: statuses.find(status => status !== 'ok') ?? 'ok' }
  })
  // Measuring can itself find a sheet incomplete, for instance for a text too long for a cell, so
  // the status and count below must be taken from its result.
  const specs = [...main, ...extraSpecs(tables)].map(measure)
  // The total adds up sheets and not distinct records: an invoice on its main sheet and on the
  // sheet of its whole table counts twice. The info, summary and schema sheets are not counted.
  return {
    sheets: [
      infoSheet(specs, meta),
      summarySheet(specs, backupFigures(data, returns, assets, outside), backupCounts(data), meta),
      ...specs.map(spec => dataSheet(spec, meta)),
      schemaSheet(specs),
    ],
    total: specs.reduce((sum, { count }) => sum + count, 0),
    incomplete: specs.filter(({ status }) => status !== 'ok').map(({ name }) => name),
  }
}
