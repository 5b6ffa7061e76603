/** How an invoice that is written here can be paid; the till knows more ways. */
export const PAYMENT_METHODS = ['cash', 'bank', 'credit'] as const
export type PaymentMethod = (typeof PAYMENT_METHODS)[number]

export const asPaymentMethod = (method: string | null | undefined): PaymentMethod | undefined =>
  PAYMENT_METHODS.find(one => one === method)
