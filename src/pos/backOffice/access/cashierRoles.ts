/**
 * Bilingual labels for the two roles that a register grant can show.
 */
export const CASHIER_ROLES = {
  cashier: { ar: 'كاشير', en: 'Cashier' },
  supervisor: { ar: 'مشرف', en: 'Supervisor' },
}
