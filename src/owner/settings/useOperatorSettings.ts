import { useEffect } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { NewRow, PlatformSettings } from '../../foundation/backend/schema'
import { publisherStore } from '../../foundation/reference/publisher'
import { useOwnerTable } from '../useOwnerTable'

/** The operator's one row of settings; nothing in it before the first save. */
export function useOperatorSettings() {
  const { rows, loading, error, reload } = useOwnerTable('platform_settings')
  // Two forms for the same details can be open.
  useEffect(() => publisherStore.subscribe(reload), [reload])

  /** Stores these columns and leaves those of other screens alone. Gives what the server says against it. */
  async function save(changes: Omit<NewRow<'platform_settings'>, 'id' | 'updated_at'>) {
    const { error } = await supabase
      .from('platform_settings')
      .upsert({ ...changes, id: 'main', updated_at: new Date().toISOString() })
    if (!error) await reload()
    return error
  }
  const settings: Partial<PlatformSettings> = rows.find(({ id }) => id === 'main') ?? {}
  return { settings, loading, error, reload, save }
}
