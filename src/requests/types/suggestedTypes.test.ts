/*
 * Runs the suggested types through the validation that the editor uses, and checks which of them
 * are offered.
 */
import { expect, test } from 'vitest'
import { validateRequestFlow } from '../drafts'
import { missingSuggestedTypes, suggestedTypeRecord } from './suggestedTypes'

test('every suggested type has a flow that can be saved, and is offered until the company has it', () => {
  const suggested = missingSuggestedTypes([])
  // Compares the failing records with an empty list, so a failure shows which types are at fault.
  expect(suggested.map(suggestedTypeRecord).filter(({ stages }) => !validateRequestFlow(stages).ok)).toEqual([])
  expect(suggestedTypeRecord(suggested[0]).stages.map(({ key }) => key)).toEqual(['warehouse0', 'finance1', 'owner'])

  // 'own_kind' isn't a suggested code, so it must remove nothing.
  const left = missingSuggestedTypes([{ code: 'purchase' }, { code: 'overtime' }, { code: 'own_kind' }])
  expect(left.map(({ code }) => code)).toEqual(
    suggested.map(({ code }) => code).filter(code => code !== 'purchase' && code !== 'overtime'),
  )
})
