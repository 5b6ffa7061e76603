/** Modules in a first version: their screens say so. */
const PILOT_MODULES = ['clinic', 'contracting', 'restaurant', 'manufacturing', 'realestate']

export const isPilotModule = (view: string): boolean => PILOT_MODULES.includes(view)

export const PILOT_BADGE = { ar: 'تجريبي', en: 'Pilot' }

export const PILOT_NOTE = {
  ar: 'وحدة تجريبية: نسخة أولى أساسية قابلة للتطوير والتخصيص حسب طلب العميل. لا ترحّل قيوداً محاسبية ولا تُصدر فاتورة ZATCA في هذه المرحلة.',
  en: 'Pilot module: a basic first version that can be extended and tailored to the customer’s request. It posts no accounting entries and issues no ZATCA invoice in this phase.',
}
