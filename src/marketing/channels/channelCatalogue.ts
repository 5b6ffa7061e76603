/*
 * Gives marketing screens one list of channels, a way to name a channel key, and the choices for a
 * form's select. The rows of the kept table pass through channelsOf, and both names and choices
 * are built from the list it returns, so they change together when the rows or the language do.
 */
import { useMemo } from 'react'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import type { CrudOption, FormValues } from '../../foundation/lists/crud/crudSpec'
import type { Lang } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'
import { channelName, channelsOf } from './channels'

const channelTable = createTableSource('marketing_channels', { requirePhase: 't:marketing_channels' })

/** The channels that every screen of marketing names and offers. */
export function useChannelCatalogue(lang: Lang) {
  const exists = useTableExists('marketing_channels')
  const table = useKeptTable(channelTable)
  const { rows } = table
  const catalogue = useMemo(() => {
    const list = channelsOf(rows)
    const nameOf = (key: string | null) => channelName(list, key, lang)
    return {
      list,
      nameOf,
      /** Those to choose from, with the one that a record has already. */
      options: (values: FormValues, field: string): CrudOption[] => {
        const chosen = textOf(values[field])
        // Inactive channels are left out unless the record holds one. A chosen key that the list
        // lacks, such as referral, is put first by the next two steps, so the select can still
        // show it.
        const offered = list.filter(({ active, key }) => active || key === chosen).map(({ key }) => key)
        const missing = chosen && !offered.includes(chosen) ? [chosen] : []
        return [...missing, ...offered].map(key => ({ v: key, l: nameOf(key) }))
      },
    }
  }, [rows, lang])
  return { exists, table, ...catalogue }
}
