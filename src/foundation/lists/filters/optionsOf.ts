import type { Bilingual } from '../../text/language'
import type { CrudOption } from '../crud/crudSpec'

/** The choices of a field or a filter, from what each is called. */
export const optionsOf = (labels: Record<string, Bilingual>): CrudOption[] =>
  Object.entries(labels).map(([v, { ar, en }]) => ({ v, l: { ar, en } }))
