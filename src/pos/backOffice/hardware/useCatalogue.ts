/*
 * Reads device profiles and payment providers from two tables and brings them into one list of
 * like entries, profiles first. The hook loads it once on mount; until then, and after a failure,
 * the list is empty, so `failed` tells the two apart.
 */
import { useEffect, useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import type { Lang } from '../../../foundation/text/language'
import type { DEVICE_EVIDENCE_LEVELS, DEVICE_PROFILE_KINDS } from '../vocabularies'

export type CatalogueKind = keyof typeof DEVICE_PROFILE_KINDS

export interface CatalogueEntry {
  code: string
  kind: CatalogueKind
  name: Record<Lang, string>
  /** How it connects, or what sort of provider it is. */
  detail: string
  level: keyof typeof DEVICE_EVIDENCE_LEVELS
  note: string | null
}

async function readCatalogue(): Promise<CatalogueEntry[]> {
  // A refused query rejects through throwOnError, and then the whole read fails rather than giving
  // half a catalogue.
  const [profiles, providers] = await Promise.all([
    supabase.from('pos_device_profiles').select().order('brand').order('model').throwOnError(),
    supabase.from('pos_payment_providers').select().order('sort').throwOnError(),
  ])
  return [
    ...profiles.data.map(({ code, kind, brand, model, connection, verified_level: level, note }) => {
      // Brand and model aren't translated, so both languages get the same name.
      const name = `${brand} ${model}`
      return { code, kind, name: { ar: name, en: name }, detail: connection.join('/'), level, note }
    }),
    ...providers.data.map(({ code, name_ar: ar, name_en: en, kind: detail, verified_level: level }) => {
      return { code, kind: 'payment_provider' as const, name: { ar, en }, detail, level, note: null }
    }),
  ]
}

/** The devices and payment providers that all companies choose from. */
export function useCatalogue() {
  const [entries, setEntries] = useState<CatalogueEntry[]>([])
  const [failed, setFailed] = useState(false)
  useEffect(() => {
    readCatalogue().then(setEntries, () => setFailed(true))
  }, [])
  return { entries, failed }
}
