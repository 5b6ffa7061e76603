import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the frame of purchasing and supply says. */
export const procurementText = moduleTexts({
  title: ['إدارة المشتريات والتوريد', 'Procurement & supply'],
  subtitle: [
    'من طلب الشراء إلى الاستلام: طلبات وعروض أسعار، أوامر شراء، فواتير مشتريات، موردون، مستودعات وتقارير',
    'Requisition to receipt: RFQs, purchase orders, bills, suppliers, warehouses and reports',
  ],
  new_order: ['أمر شراء جديد', 'New purchase order'],
  request: ['طلب شراء', 'Purchase request'],
  new_bill: ['فاتورة مشتريات', 'Purchase bill'],
  over: ['نظرة عامة', 'Overview'],
  src: ['الشراء', 'Purchasing'],
  sup: ['الموردون', 'Suppliers'],
  wh: ['الاستلام والمخزون', 'Receiving & stock'],
  plan: ['تخطيط الإمداد', 'Supply planning'],
  log: ['الشحن والجمارك', 'Shipping & customs'],
  pay: ['الذمم الدائنة', 'Payables'],
  rep: ['التقارير', 'Reports'],
})
