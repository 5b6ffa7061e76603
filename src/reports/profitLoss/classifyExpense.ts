import { translate } from '../../foundation/text/dictionary'
import { expenseClassifier } from './expenseClassifier'

/** Knows the usual categories by the texts that the forms of expenses offer. */
export const classifyExpense = expenseClassifier(key => [translate('ar', key), translate('en', key)])
