import { expect, test } from 'vitest'
import { isOwn } from './isOwn'

const sara = { id: 's', name: 'سارة أحمد' }

test.each([
  ['by the id', sara, 's', 'Somebody', true],
  ['never by the name of a colleague', sara, 'o', 'سارة أحمد', false],
  ['by the name where no id is known, however it is spelled', sara, null, 'ساره  احمد', true],
  ['of nobody', sara, null, '', false],
  ['of the owner, who decides on all', null, null, 'المالك', false],
])('a record is one’s own %s', (_, me, employee, name, own) => {
  expect(isOwn(me, employee, name)).toBe(own)
})
