import { expect, test } from 'vitest'
import { linkFault } from './linkFault'
import { studioText } from './texts'

test.each([
  ['url', ' https://navo.example/a?b=1 ', null],
  ['url', 'https://', 'bad_link'],
  ['url', 'https://navo example', 'bad_link'],
  ['url', 'navo.example', 'not_https'],
  ['url', null, 'not_https'],
  ['none', null, null],
] as const)('%s “%s”: %s', (kind, link, fault) => {
  expect(linkFault('en', kind, link)).toBe(fault && studioText('en', fault))
})
