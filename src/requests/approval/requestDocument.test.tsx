/*
 * Renders the paper once for each of three statuses and looks for its heading in the HTML: an
 * approved request gets the approved title, while a rejected one reads like an open one.
 */
import { expect, test } from 'vitest'
import type { WorkflowRequest } from '../../foundation/backend/schema'
import { requestDocument } from './requestDocument'

test.each([
  ['in_progress', '<h1>Request</h1>'],
  ['rejected', '<h1>Request</h1>'],
  ['approved', '<h1>Approved request document</h1>'],
] as const)('the paper of a request that is %s says so', (status, heading) => {
  const request = { status, number: 'R-1', title: 'Lift', type_code: 'x', payload: {}, amount: null } as WorkflowRequest
  const paper = requestDocument({ request, type: null, approvals: [], settings: null, lang: 'en' })
  expect(paper).toContain(heading)
})
