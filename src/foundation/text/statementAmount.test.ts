import { expect, test } from 'vitest'
import { parseStatementAmount } from './statementAmount'

test.each([
  ['1.234,56', 1234.56],
  ['1,234.56', 1234.56],
  ['12,5', 12.5],
  ['1,500', 1500],
  ['1.234', 1.234],
  ['(250.00)', -250],
  ['SAR -1,000', -1000],
  ['−5,75', -5.75],
  ['250-', 250],
  ['١٬٢٣٤٫٥٠', 1234.5],
  ['12,345,67', null],
  ['-', 0],
  ['1,150.00 ر.س', 1150],
  ['ر.س. 500', 500],
  ['none', null],
])('the amount %j is %j', (cell, amount) => expect(parseStatementAmount(cell)).toBe(amount))
