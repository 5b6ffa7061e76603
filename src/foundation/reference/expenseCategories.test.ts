import { expect, test } from 'vitest'
import { categoryKey, categoryName } from './expenseCategories'

test('a category is one in both languages, and what somebody typed is another', () => {
  expect(categoryKey(' إيجار')).toBe(categoryKey('RENT'))
  expect(categoryKey('Rental cars')).not.toBe(categoryKey('Rent'))
  // A branch pays its electricity by itself, and the budget for it counts that.
  expect(categoryKey('كهرباء')).toBe(categoryKey('كهرباء وماء'))
  expect(categoryKey(null)).toBe('')
  expect(categoryName('Pantry purchases', 'ar')).toBe('مشتريات البوفيه')
  expect(categoryName('Snacks', 'ar')).toBe('Snacks')
})
