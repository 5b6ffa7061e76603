import { categoryTexts } from '../../foundation/reference/expenseCategories'
import { expenseClassifier } from './expenseClassifier'

/** Knows the usual categories, whatever they are called where expenses are saved. */
export const classifyExpense = expenseClassifier(categoryTexts)
