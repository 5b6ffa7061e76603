/*
 * Turns the fields of a departmental request into one readable line and a plain record of values,
 * led by the field list of its kind.
 */
import { isRequestKind, requestKind } from '../foundation/collaboration/requestKinds.ts'
import type { REQUEST_DETAIL_TEXTS } from '../foundation/text/dictionaries/requestDetails.ts'

type TextKey = keyof typeof REQUEST_DETAIL_TEXTS

/** The fields of a departmental request as a text for people, and by themselves. */
export function hrRequestDetails(type: string, fields: Record<string, string>, t: (key: TextKey) => string, note = '') {
  const meta: Record<string, string> = {}
  const parts: string[] = []
  // An unknown type has no fields, which leaves the note alone.
  for (const { key, label, choices } of (isRequestKind(type) && requestKind(type).fields) || []) {
    const value = fields[key] || (choices?.initial ?? '')
    meta[key] = value
    // A value that isn't among the choices is worded as the initial one, while `meta` keeps it
    // unchanged.
    if (value) parts.push(`${t(label)}: ${choices ? t(choices.words[value] ?? choices.words[choices.initial]) : value}`)
  }
  return { details: [...parts, note.trim()].filter(Boolean).join(' · '), meta }
}
