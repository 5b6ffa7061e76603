import type { RequestType } from '../foundation/backend/schema'
import { maintenanceKindLabel } from '../foundation/reference/maintenanceKinds'
import { typeLabel } from '../foundation/reference/requestTypes'
import { FRAME_DICTIONARY } from '../foundation/text/frameDictionary'
import type { Lang } from '../foundation/text/language'
import { textIn } from '../foundation/text/lookup'
import { requestTypeLabel } from './texts'

interface NamedRequest {
  type_code: string
  /** Of maintenance. */
  maintenance_kind?: string | null
}

/** What is asked for, wherever a list names it: the company's type, or a kind that only departments know. */
export function requestName(lang: Lang, types: readonly RequestType[], request: NamedRequest): string {
  const { type_code, maintenance_kind } = request
  const type = types.find(({ code }) => code === type_code)
  const name = type ? requestTypeLabel(lang, type) : typeLabel(key => textIn(FRAME_DICTIONARY, lang, key), type_code)
  const kind = maintenanceKindLabel(maintenance_kind ?? '', lang)
  return kind ? `${name} · ${kind}` : name
}
