import { moduleTexts } from '../../foundation/text/moduleTexts'

/** The shortest reason for another price, and for a drawer that is opened by hand. */
export const MIN_REASON_LENGTH = 3

/** Brings the tables of the till. */
export const SQL_POS = '20261016600000_pos.sql'
/** Brings the procedures that open and close shifts. */
export const SQL_SHIFTS = '20261017105900_pos_shifts.sql'

/** What both tills say of a cart. */
export const sellingText = moduleTexts({
  added: ['أُضيف إلى السلة: {name}', 'Added to the cart: {name}'],
})

/** Why a shift can't be opened. */
export const OPEN_SHIFT_ERROR_TEXT = moduleTexts({
  amount: ['مبلغ العهدة غير صحيح', 'Invalid opening cash'],
  already_open: ['لديك وردية مفتوحة بالفعل', 'You already have an open shift'],
})
