/*
 * Describes the company's sheets in the backup workbook: cash book, stock, staff, payroll,
 * requests, expenses and banks. Each exported function takes the tables it needs from the rows
 * already read, orders or reshapes them and passes them to `sheetOf` with its columns. A column is
 * a tuple of key, Arabic heading, English heading, kind and width. A sixth place names another
 * field or works the value out; without it the key is itself the field.
 */
import type { Employee, InventoryItem, PayrollRun } from '../../foundation/backend/schema'
import { calledAmong } from '../../foundation/records/namesakes'
import { placedStock, stockUnitValue } from '../../foundation/stock'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { riyadhDate } from '../../foundation/text/dates'
import { num } from '../../foundation/text/numbers'
import { allowancesTotal } from '../../hr/allowances'
import { byDate, sorted } from './sheetOrder'
import { BACKUP_COLOURS, type BackupSheetSpec, isCancelled, sheetOf } from './sheetSpec'
import type { MainRows } from './tables'

const tab = BACKUP_COLOURS.navy

/**
 * Goes by truthiness, so a missing value reads as "No". Where missing should mean yes, the caller
 * compares first, as the expenses do with `paid !== false`.
 */
const yesNo = (yes: unknown) => (yes ? 'نعم / Yes' : 'لا / No')

/**
 * The running balance depends on the rows being put in order before the map, because each row adds
 * to what the earlier ones left. Sorting or filtering afterwards would leave balances that no
 * longer follow from the row above.
 */
export function ledgerSheet({ cashbox }: MainRows): BackupSheetSpec {
  // Counted in halalas, since adding fractions would drift. Movements of 100, a credit of -50 and
  // then -30.25 give 10000, 10000 and 6975, written as 100, 100 and 69.75.
  let balance = 0
  const rows = byDate(cashbox).map(movement => {
    // What is still owed for freight stands in the cash book too, and moved nothing.
    const amount = movement.method === 'credit' ? 0 : num(movement.amount)
    // Years of movements stay exact in whole halalas.
    balance += toHalalas(amount)
    // The new amount must come after the spread to replace the stored one; direction, inflow,
    // outflow and amount all read it, so they agree with the balance.
    return { ...movement, amount, balance: fromHalalas(balance) }
  })
  // Inflow and outflow split one signed amount: -30.25 gives an inflow of 0 and an outflow of
  // 30.25, so neither column holds a negative number.
  return sheetOf({
    name: '1 السجل المالي - Ledger',
    tab,
    rows,
    columns: [
      ['date', 'التاريخ', 'Date', 'date', 13],
      ['ref', 'المرجع', 'Reference', 'text', 18],
      ['description', 'البيان', 'Description', 'text', 44],
      ['method', 'طريقة الدفع', 'Payment Method', 'text', 15],
      ['terminal', 'المحطة / الجهاز', 'Terminal', 'text', 15],
      ['direction', 'الاتجاه', 'Direction', 'text', 13, row => (row.amount >= 0 ? 'وارد / In' : 'صادر / Out')],
      ['inflow', 'وارد بالـ SAR', 'Inflow SAR', 'money', 17, row => Math.max(0, row.amount)],
      ['outflow', 'صادر بالـ SAR', 'Outflow SAR', 'money', 17, row => Math.max(0, -row.amount)],
      ['amount', 'المبلغ بالـ SAR', 'Amount SAR', 'money', 18],
      ['balance', 'الرصيد التراكمي بالـ SAR', 'Running Balance SAR', 'money', 22],
      ['reconciled', 'مطابق مع كشف البنك', 'Bank Reconciled', 'text', 18, row => yesNo(row.reconciled)],
    ],
  })
}

/** A row for each item and warehouse. */
function storedItems(items: InventoryItem[]) {
  // An item kept in two warehouses becomes two rows, and one for which `placedStock` names no
  // place gets none. With 4 and 6 pieces at a unit value of 12.5, the rows are worth 50 and 75.
  const stored = items.flatMap(item =>
    Object.entries(placedStock(item)).map(([place, quantity]) => {
      // This is the quantity in one warehouse as a number, and it hides the outer list of the same
      // name inside the callback.
      const stored = num(quantity)
      return { ...item, place, stored, worth: stored * stockUnitValue(item) }
    }),
  )
  // Sorting by code first keeps the warehouses of one item together.
  return sorted(stored, 'code', 'place')
}

/**
 * "Qty in Warehouse" and "Stock Value" belong to the row, but "Item Total Qty" belongs to the item
 * and is repeated for each of its warehouses, so adding that column up would count stock more than
 * once.
 */
export const inventorySheet = ({ inventory }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '3 جرد المخازن - Inventory',
    tab,
    rows: storedItems(inventory),
    columns: [
      ['item_code', 'كود الصنف', 'Item Code', 'text', 16, 'code'],
      ['item_name', 'اسم الصنف', 'Item Name', 'text', 32, 'name'],
      ['category', 'الفئة', 'Category', 'text', 18, 'asset_category'],
      ['uom', 'وحدة القياس', 'Unit of Measure', 'text', 15],
      ['warehouse', 'المستودع', 'Warehouse', 'text', 22, 'place'],
      ['qty_wh', 'الكمية في المستودع', 'Qty in Warehouse', 'qty', 18, 'stored'],
      ['qty_total', 'إجمالي كمية الصنف', 'Item Total Qty', 'qty', 18, 'qty'],
      ['min_stock', 'الحد الأدنى للمخزون', 'Min Stock', 'qty', 17],
      ['cost', 'تكلفة الوحدة (متوسط متحرك) بالـ SAR', 'Unit Cost (MAC) SAR', 'money', 26, 'cost_price'],
      ['sale', 'سعر البيع بالـ SAR', 'Sale Price SAR', 'money', 17, 'sale_price'],
      ['value', 'قيمة المخزون في المستودع بالـ SAR', 'Stock Value SAR', 'money', 24, 'worth'],
    ],
  })

export const transfersSheet = ({ inventoryTransfers }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '3b المناقلات - Transfers',
    tab,
    rows: byDate(inventoryTransfers),
    // Cancelled transfers stay listed with their status, but this answers false for them.
    counts: transfer => !isCancelled(transfer),
    columns: [
      ['number', 'رقم المناقلة', 'Transfer No', 'text', 16],
      ['date', 'التاريخ', 'Date', 'date', 13],
      ['item_code', 'كود الصنف', 'Item Code', 'text', 16],
      ['item_name', 'اسم الصنف', 'Item Name', 'text', 30],
      ['from', 'من مستودع', 'From Warehouse', 'text', 22, 'from_warehouse'],
      ['to', 'إلى مستودع', 'To Warehouse', 'text', 22, 'to_warehouse'],
      ['qty', 'الكمية', 'Quantity', 'qty', 11],
      ['note', 'ملاحظة', 'Note', 'text', 30],
      ['status', 'الحالة', 'Status', 'text', 12],
    ],
  })

/**
 * The allowances come from the HR module's own sum, not from adding the three allowance columns of
 * this sheet, so a change to that sum reaches the backup as well.
 */
const grossPay = (employee: Employee) => num(employee.salary) + allowancesTotal(employee)

/**
 * Gives text such as "2024-05-31: sales", one part for each move. The branch id stands in only
 * where the department is null or undefined, and an employee without `moves` yields undefined.
 */
const earlierUnits = ({ moves }: Employee) =>
  moves?.map(({ until, department, branch_id }) => `${until}: ${department ?? branch_id}`).join(', ')

/**
 * Only an explicit false makes an employee inactive; a record where `active` was never set is
 * written as active.
 */
export const employeesSheet = ({ employees }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '4 الموظفون - Employees',
    tab,
    rows: sorted(employees, 'employee_code', 'name'),
    columns: [
      ['employee_code', 'رقم الموظف', 'Employee ID', 'text', 14],
      ['name', 'الاسم', 'Name', 'text', 28],
      ['job_title', 'المسمى الوظيفي', 'Job Title', 'text', 24],
      ['department', 'القسم', 'Department', 'text', 20],
      ['active', 'الحالة', 'Status', 'text', 12, row => (row.active === false ? 'غير نشط / Inactive' : 'نشط / Active')],
      ['salary', 'الراتب الأساسي بالـ SAR', 'Base Salary SAR', 'money', 20],
      ['housing', 'بدل السكن بالـ SAR', 'Housing Allowance SAR', 'money', 22, 'housing_allowance'],
      ['transport', 'بدل النقل بالـ SAR', 'Transport Allowance SAR', 'money', 24, 'transport_allowance'],
      ['other', 'بدلات أخرى بالـ SAR', 'Other Allowances SAR', 'money', 22, 'other_allowance'],
      ['gross', 'إجمالي الراتب بالـ SAR', 'Gross Salary SAR', 'money', 21, grossPay],
      ['phone', 'الجوال', 'Phone', 'text', 16],
      ['iqama_number', 'رقم الإقامة', 'Iqama No', 'text', 16],
      ['iqama_expiry', 'انتهاء الإقامة', 'Iqama Expiry', 'date', 15],
      ['passport_number', 'رقم الجواز', 'Passport No', 'text', 16],
      ['passport_expiry', 'انتهاء الجواز', 'Passport Expiry', 'date', 16],
      ['kafala_start', 'بداية الكفالة', 'Sponsorship Start', 'date', 17],
      ['kafala_end', 'نهاية الكفالة', 'Sponsorship End', 'date', 16],
      ['moves', 'الأقسام والفروع السابقة', 'Earlier Departments and Branches', 'text', 34, earlierUnits],
    ],
  })

/** A row for each employee of a run; a run that names none stands for itself. */
function payslips({ month, details, total }: PayrollRun) {
  // Covers both a missing list and an empty one. Without this row such a run would vanish from the
  // sheet, as the `flatMap` in `payrollSheet` would get nothing from it; its total goes into the
  // net column instead.
  if (!Array.isArray(details) || details.length === 0) {
    return [{ month, employee_id: '', name: 'إجمالي المسيّر / Run total', net: total }]
  }
  // The month is copied onto each payslip, because the rows of all runs end up in one list.
  return details.map(entry => ({ month, ...entry }))
}

/**
 * Runs are sorted before they are spread out, so the payslips of a run stay together in their
 * stored order. The fields are partial because a row for a run total has no absences, advance,
 * bonus or penalty.
 */
export const payrollSheet = ({ payroll }: MainRows): BackupSheetSpec =>
  sheetOf<{ month: string } & Partial<PayrollRun['details'][number]>>({
    name: '4b مسيّرات الرواتب - Payroll',
    tab,
    rows: sorted(payroll, 'month').flatMap(payslips),
    columns: [
      ['month', 'الشهر', 'Month', 'text', 11],
      ['employee_id', 'معرّف الموظف', 'Employee Ref', 'text', 16],
      ['name', 'الموظف', 'Employee', 'text', 28],
      ['net', 'صافي الراتب بالـ SAR', 'Net Salary SAR', 'money', 20],
      ['absences', 'أيام الغياب', 'Absence Days', 'qty', 14],
      ['advance', 'خصم السلف بالـ SAR', 'Advance Deduction SAR', 'money', 22, 'advance_deduction'],
      ['bonus', 'المكافآت بالـ SAR', 'Bonus SAR', 'money', 17],
      ['penalty', 'الجزاءات بالـ SAR', 'Penalty SAR', 'money', 17],
    ],
  })

/**
 * Attendance rows hold only an employee's id. When the id matches nobody in the list, the id
 * itself is written, so the row can still be traced.
 */
export function attendanceSheet({ attendance, employees }: MainRows): BackupSheetSpec {
  // Built once, since `calledAmong` is given the whole staff for each name; calling it for each
  // attendance row would repeat that work for each day.
  const names = new Map(employees.map(employee => [employee.id, calledAmong(employees, employee)]))
  return sheetOf({
    name: '4c الحضور - Attendance',
    tab,
    rows: byDate(attendance),
    columns: [
      ['date', 'التاريخ', 'Date', 'date', 13],
      ['employee', 'الموظف', 'Employee', 'text', 28, row => names.get(row.employee_id) ?? row.employee_id],
      ['status', 'الحالة', 'Status', 'text', 14],
    ],
  })
}

export function requestsSheet({ hrRequests }: MainRows): BackupSheetSpec {
  // The order and the date column both need a date, so a request without a first day takes the day
  // it was made. That day is Riyadh's: one created at 22:00 UTC belongs to the next date. `||`
  // lets an empty string fall back too.
  const dated = hrRequests.map(row => ({ ...row, date: row.date_from || riyadhDate(row.created_at) }))
  return sheetOf({
    name: '4d طلبات الموظفين - Requests',
    tab,
    rows: byDate(dated),
    // As with transfers, cancelled requests remain visible and are answered with false.
    counts: request => !isCancelled(request),
    columns: [
      ['date', 'التاريخ', 'Date', 'date', 13],
      ['type', 'النوع', 'Type', 'text', 18],
      ['employee', 'الموظف', 'Employee', 'text', 26, row => row.employee_name || row.requested_by_name],
      ['department', 'القسم', 'Department', 'text', 14],
      ['amount', 'المبلغ بالـ SAR', 'Amount SAR', 'money', 17],
      ['status', 'الحالة', 'Status', 'text', 16],
      ['details', 'التفاصيل', 'Details', 'text', 40],
      ['final_by', 'المعتمِد النهائي', 'Final Approver', 'text', 22, 'final_approved_by'],
    ],
  })
}

/**
 * The total is worked out per row from net amount, input VAT and debts paid: 100, 15 and 200 give
 * 315. `num` is applied to each part first, so that stored text is added and not strung together.
 * An expense is unpaid only if `paid` is exactly false.
 */
export const expensesSheet = ({ expenses }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '6 المصروفات - Expenses',
    tab,
    rows: byDate(expenses),
    columns: [
      ['date', 'التاريخ', 'Date', 'date', 13],
      ['category', 'البند', 'Category', 'text', 24],
      ['description', 'البيان', 'Description', 'text', 44],
      ['method', 'طريقة الدفع', 'Payment Method', 'text', 15],
      ['amount', 'المبلغ قبل الضريبة بالـ SAR', 'Amount before VAT SAR', 'money', 20],
      ['vat_amount', 'ضريبة المدخلات بالـ SAR', 'Input VAT SAR', 'money', 18],
      ['settled', 'سداد مستحقات بالـ SAR', 'Debts Paid SAR', 'money', 18],
      [
        ...(['total', 'الإجمالي المدفوع بالـ SAR', 'Total SAR', 'money', 20] as const),
        row => num(row.amount) + num(row.vat_amount) + num(row.settled),
      ],
      ['vendor', 'المورد / المستفيد', 'Vendor', 'text', 24],
      ['invoice_no', 'رقم فاتورة المورد', 'Vendor Invoice No', 'text', 18],
      ['reference', 'مرجع الدفع', 'Payment Ref', 'text', 18],
      ['paid', 'مدفوع', 'Paid', 'text', 12, row => yesNo(row.paid !== false)],
      ['due_date', 'تاريخ الاستحقاق', 'Due Date', 'date', 14],
      ['notes', 'ملاحظات', 'Notes', 'text', 30],
    ],
  })

/**
 * The accounts keep the order in which they were read, unlike the other sheets, which sort their
 * rows first.
 */
export const banksSheet = ({ bankAccounts }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '9 البنوك - Banks',
    tab,
    rows: bankAccounts,
    columns: [
      ['bank', 'اسم البنك', 'Bank Name', 'text', 28, 'bank_name'],
      ['iban', 'رقم الآيبان', 'IBAN', 'text', 32],
      ['swift', 'رمز السويفت', 'SWIFT', 'text', 16, 'swift_code'],
    ],
  })
