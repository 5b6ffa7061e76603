import { formatValue } from '../../foundation/lists/table/columns'
import { ltr } from '../../foundation/text/ltr'

/** An amount inside a sentence. */
export const amountIn = (value: unknown): string => ltr(formatValue('money', value))
