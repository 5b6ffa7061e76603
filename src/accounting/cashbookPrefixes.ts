/**
 * What descriptions in the cash book begin with, by the document that a row comes from. Rows that name no document and
 * nobody are known by these very words. The database has the same in `app.cashbook_prefixes()`.
 */
export const CASHBOX_PREFIXES = {
  invoice: 'فاتورة مبيعات ',
  credit_note: 'إشعار دائن ',
  debit_note: 'إشعار مدين ',
  purchase: 'فاتورة مشتريات ',
  freight: 'مصاريف شحن وجمارك: ',
  expense: 'مصروف: ',
  collection: 'تحصيل من العميل: ',
  supplier_payment: 'سداد للمورد: ',
  receipt_voucher: 'سند قبض: ',
  payment_voucher: 'سند صرف: ',
  voided_voucher: 'إلغاء سند ',
  custody_issued: 'صرف عهدة نقدية: ',
  custody_issued_en: 'Cash custody issued: ',
  custody_returned: 'إرجاع رصيد عهدة: ',
  custody_returned_en: 'Custody balance returned: ',
  advance: 'سلفة موظف: ',
} as const
