import { optionsOf } from '../../foundation/lists/optionsOf'

export const SQL_REGISTERS = '20261017100000_pos_registers_branch_dimension.sql'

/** A yes or no as forms hold it: as text, or as it was stored. */
export const isYes = (value: unknown): boolean => String(value) === 'true'

const YES_NO = optionsOf({ true: { ar: 'نعم', en: 'Yes' }, false: { ar: 'لا', en: 'No' } })

/** A field that asks for yes or no. */
export const yesNo = (start: boolean) => ({ type: 'select', options: YES_NO, default: String(start) }) as const
