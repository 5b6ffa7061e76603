import { useState } from 'react'
import { QUICK_LINKS } from '../../foundation/access/quickLinks'
import type { CompanySettings } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { DashCard } from '../../foundation/kit/dashboard/DashCard'
import { EmptyNote } from '../../foundation/kit/EmptyNote'
import { EmptyState } from '../../foundation/kit/EmptyState'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { OrgMount } from '../org/OrgMount'
import { SettingsScreen } from './SettingsScreen'

export function SettingsMount() {
  const { t } = useLanguage()
  const { isAdmin } = useWorkspace()
  const { rows, loading, connected, refresh, insertRow, updateRow } = useSharedTable('settings')
  const [settings] = rows

  // A form that opened before the company's details were read would offer to replace them by nothing.
  const [known, setKnown] = useState(false)
  if (!known && !loading && connected) setKnown(true)
  if (!known) return loading ? <EmptyState text={t('ss_loading')} /> : <NotLoaded id="settings" onRetry={refresh} />

  const updateSettings = async (changes: Partial<CompanySettings>) =>
    settings ? updateRow(settings.id, changes) : (await insertRow(changes)) !== null

  return (
    <SettingsScreen
      settings={settings ?? {}}
      updateSettings={updateSettings}
      isAdmin={isAdmin}
      extra={
        isAdmin && (
          <>
            <section data-sec="org" className="min-w-0 lg:col-span-2">
              <OrgMount />
            </section>
            <ComingSections />
          </>
        )
      }
    />
  )
}

const COMING = QUICK_LINKS.settings.filter(({ tab }) => tab === 'audit')

/** Stand for the sections that aren't built yet. */
function ComingSections() {
  const { t, lang } = useLanguage()
  return (
    <div className="grid gap-4 lg:col-span-2 lg:grid-cols-2">
      {COMING.map(({ tab, ...names }) => (
        <section key={tab} data-sec={tab}>
          <DashCard title={names[lang]}>
            <EmptyNote text={t('coming_soon')} />
          </DashCard>
        </section>
      ))}
    </div>
  )
}
