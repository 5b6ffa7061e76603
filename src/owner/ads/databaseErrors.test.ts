import { expect, test } from 'vitest'
import { ownerDbErrorText } from './databaseErrors'

const broken = (constraint: string) =>
  `new row for relation "offer_cards" violates check constraint "offer_cards_${constraint}"`

test.each([
  [broken('style_size'), 'The design is too large'],
  [broken('old_price_check'), 'The price cannot be negative.'],
  [broken('height_check'), 'Rectangle width or height is out of range.'],
  [broken('link_check'), 'External link must start with https://'],
  ['permission denied for table offer_cards', 'You do not have permission to save'],
  ['no words for it', 'One of the entries wasn’t accepted'],
])('the refusal "%s" is told as "%s"', (message, told) => {
  expect(ownerDbErrorText({ code: '23514', message }, 'en')).toContain(told)
})
