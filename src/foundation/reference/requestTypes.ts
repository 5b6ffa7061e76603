import type { TextKey } from '../text/dictionary'
import type { Translate } from '../text/language'

/** The text of each kind of departmental request, by the type that is stored. */
export const REQUEST_TYPE_KEYS: Record<string, TextKey | undefined> = {
  advance: 'req_advance',
  leave: 'req_leave',
  resignation: 'req_resignation',
  inquiry: 'req_inquiry',
  material_request: 'req_material',
  purchase_request: 'req_purchase',
  new_hire: 'req_new_hire',
  bonus: 'req_bonus',
  penalty: 'req_penalty',
  stationery: 'req_stationery',
  pantry: 'req_pantry',
  cleaning: 'req_cleaning',
  iqama_card: 'req_iqama_card',
  maintenance: 'req_maintenance',
  vehicle: 'req_vehicle',
}

/** A type that this page doesn't know yet shows as it is stored. */
export function typeLabel(t: Translate, type: string): string {
  const key = REQUEST_TYPE_KEYS[type]
  return key ? t(key) : type
}
