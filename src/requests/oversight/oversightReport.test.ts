/*
 * Takes an oversight report without rows all the way to the HTML for paper and checks that the
 * chosen type and department are named on it.
 */
import { expect, test } from 'vitest'
import type { RequestType } from '../../foundation/backend/schema'
import { reportSpecHtml } from '../../foundation/paper/reportHtml'
import type { OversightFigures } from '../answers'
import { oversightColumns } from './oversightColumns'
import { oversightReport } from './oversightReport'

test('a report of some requests says on paper which ones it counts', () => {
  const types = [{ code: 'chairs', name_ar: 'كراسي', name_en: 'Chairs' }] as RequestType[]
  const report = oversightReport({
    ...{ lang: 'en', settings: null, types, columns: oversightColumns('en', types) },
    figures: { summary: { byDept: [] }, info: [], infoCount: 0 } as object as OversightFigures,
    question: { p_from: '2026-03-01', p_to: null, p_type: 'chairs', p_dept: 'finance' },
    rows: { overdue: [], lateDone: [], all: [] },
  })
  // Without the tags, a label and its value read as one run of text, whichever elements they stand
  // in.
  const paper = reportSpecHtml(report).replace(/<[^>]+>/g, '')
  // The question holds the codes "chairs" and "finance"; the paper has to show their English
  // names.
  expect(paper).toContain('Request type: Chairs')
  expect(paper).toContain('Party: Finance')
})
