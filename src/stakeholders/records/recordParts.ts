import { useMemo } from 'react'
import { findAmong } from '../../foundation/forms/FindInput'
import type { CrudRowAction } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { Bilingual } from '../../foundation/text/language'
import { useParties } from '../stakeholderTables'
import { openStakeholderFile } from './attachments'

interface OfParty {
  party_id: string | null
}

/** How records name a stakeholder: his name, and what finds one in a form. */
export function usePartyNames() {
  const { rows } = useParties()
  return useMemo(() => {
    const names = new Map(rows.map(({ id, name }) => [id, name]))
    return {
      nameOf: (id: string | null) => (id && names.get(id)) || '',
      field: {
        find: findAmong(rows.map(({ id, name }) => ({ value: id, label: name }))),
        nameOf: (id: string) => names.get(id),
      } satisfies Partial<CrudField<OfParty>>,
    }
  }, [rows])
}
export type PartyField = ReturnType<typeof usePartyNames>['field']

/** A field that chooses one of a vocabulary. */
export const choiceOf = (labels: Record<string, Bilingual>, start: string) =>
  ({ type: 'select', required: true, options: optionsOf(labels), default: start }) as const

/** Opens the file of a record that has one. */
export const FILE_ACTION: CrudRowAction<{ file_path: string | null }> = {
  key: 'file',
  label: { ar: 'الملف', en: 'File' },
  show: ({ file_path }) => Boolean(file_path),
  onClick: ({ file_path }) => openStakeholderFile(file_path),
}
