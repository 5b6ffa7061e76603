/*
 * Turns the payload of a request into labelled rows. It tries all five fields without looking at
 * the type and drops those that come out empty, so a leave shows its dates and days and a
 * maintenance its kind and place.
 */
import type { WorkflowRequest } from '../foundation/backend/schema'
import { maintenanceKindLabel } from '../foundation/reference/maintenanceKinds'
import type { Lang } from '../foundation/text/language'
import { ltr } from '../foundation/text/ltr'
import { textOf } from '../foundation/text/numbers'
import { requestScreenText } from './screenTexts'

/** What only one type of request says: the days of a leave, what is to be maintained. */
export function payloadRows(
  { payload }: Pick<WorkflowRequest, 'payload'>,
  lang: Lang,
): [label: string, value: string][] {
  // Each date is tested before ltr wraps it, so that a missing one stays empty and is dropped
  // below.
  const rows: [Parameters<typeof requestScreenText>[1], string][] = [
    ['leave_from', textOf(payload.date_from) && ltr(textOf(payload.date_from))],
    ['leave_to', textOf(payload.date_to) && ltr(textOf(payload.date_to))],
    ['leave_days', textOf(payload.days)],
    ['maint_kind', maintenanceKindLabel(textOf(payload.maintenance_kind), lang)],
    ['maint_place', textOf(payload.asset)],
  ]
  return rows.flatMap(([key, value]) => (value ? [[requestScreenText(lang, key), value] as [string, string]] : []))
}
