import { moduleTexts } from '../../foundation/text/moduleTexts'

export const hubText = moduleTexts({
  start: ['ابدأ من هنا', 'Start here'],
  done: ['تم', 'Done'],
  company: ['بيانات المنشأة', 'Company details'],
  company_hint: ['الاسم والرقم الضريبي كما يظهران على فواتيرك', 'The name and VAT number that your invoices bear'],
  item: ['أول صنف', 'First item'],
  item_hint: ['ما تبيعه، بسعره وباركوده', 'What you sell, with its price and barcode'],
  invoice: ['أول فاتورة', 'First invoice'],
  invoice_hint: ['فاتورة ضريبية تطبعها أو ترسلها', 'A tax invoice to print or send'],
  samples: ['بيانات تجريبية', 'Sample data'],
  samples_hint: ['شركة كاملة للتجربة، تُحذف متى شئت', 'A whole company to look around in, deleted whenever you like'],
  title: ['الملخص التنفيذي', 'Executive summary'],
  none: ['تعذّر حساب هذه الأرقام.', 'These figures couldn’t be worked out.'],
  missing: ['تعذّر حساب {figures}.', 'Couldn’t be worked out: {figures}.'],
})
