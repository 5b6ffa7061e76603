/*
 * Checks which insights come out, with which tone and in which order, with cases on both sides of
 * the limits: 5 and 5.1 days, 59 and 60 percent.
 */
import { expect, test } from 'vitest'
import { requestInsights } from './requestInsights'

/**
 * Alone this gives only `steady`: one stuck request is too few for a bottleneck.
 */
const QUIET = { total: 4, overdue: 0, stuck: [{ name: 'hr', value: 1 }], avgDays: null, approvalRate: null }

test.each([
  ['nothing to say of no requests', { total: 0, stuck: [] }, []],
  ['all is well', {}, ['steady good']],
  ['two that wait for one department are a bottleneck', { stuck: [{ name: 'hr', value: 2 }] }, ['bottleneck warn']],
  ['five days are still quick', { avgDays: 5 }, ['avg good']],
  [
    'the most pressing comes first',
    { overdue: 1, avgDays: 5.1, approvalRate: 59 },
    ['overdue risk', 'avg warn', 'rejects warn'],
  ],
  ['most were approved', { avgDays: 0, approvalRate: 60 }, ['avg good']],
])('%s', (_, changes, expected) => {
  expect(requestInsights({ ...QUIET, ...changes }).map(({ id, tone }) => `${id} ${tone}`)).toEqual(expected)
})
