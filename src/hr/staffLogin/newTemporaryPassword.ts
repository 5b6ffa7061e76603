import { secretText } from '../../foundation/text/secretText'

/** None that looks like another one on paper. */
const CHARACTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghjkmnpqrstuvwxyz23456789'

/** A password to hand over once. Its end satisfies services that ask for a symbol and a digit. */
export const newTemporaryPassword = (): string => `${secretText(CHARACTERS, 14)}#7`
