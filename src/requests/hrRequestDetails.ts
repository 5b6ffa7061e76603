import type { REQUEST_DETAIL_TEXTS } from '../foundation/text/dictionaries/requestDetails.ts'

type TextKey = keyof typeof REQUEST_DETAIL_TEXTS

/** What a kind of request asks for beside its text, with the caption of each field and what stands there at first. */
const FIELDS: Record<string, [field: string, label: TextKey, initial: string][]> = {
  leave: [['leave_kind', 'rq_leave_kind', 'annual']],
  iqama_card: [
    ['iqama_no', 'rq_iqama_no', ''],
    ['iqama_expiry', 'rq_iqama_expiry', ''],
  ],
  maintenance: [
    ['location', 'rq_location', ''],
    ['priority', 'rq_priority', 'normal'],
  ],
  vehicle: [
    ['from', 'rq_from', ''],
    ['to', 'rq_to', ''],
    ['trip_date', 'rq_trip_date', ''],
    ['purpose', 'rq_purpose', ''],
  ],
}

/** What is chosen out of a few, in words. */
const CHOICES: Record<string, (chosen: string) => TextKey> = {
  leave_kind: chosen => (chosen === 'emergency' ? 'rq_leave_emergency' : 'rq_leave_annual'),
  priority: chosen => (chosen === 'urgent' ? 'rq_prio_urgent' : chosen === 'low' ? 'rq_prio_low' : 'rq_prio_normal'),
}

/** The fields of a departmental request as a text for people, and by themselves. */
export function hrRequestDetails(type: string, fields: Record<string, string>, t: (key: TextKey) => string, note = '') {
  const meta: Record<string, string> = {}
  const parts: string[] = []
  for (const [field, label, initial] of FIELDS[type] ?? []) {
    const value = fields[field] || initial
    meta[field] = value
    if (value) parts.push(`${t(label)}: ${CHOICES[field] ? t(CHOICES[field](value)) : value}`)
  }
  return { details: [...parts, note.trim()].filter(Boolean).join(' · '), meta }
}
