import { useState } from 'react'
import type { CompanySettings } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { EmptyState } from '../../foundation/kit/notices/EmptyState'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { AuditLogPanel } from '../audit/AuditLogPanel'
import { OrgMount } from '../org/OrgMount'
import { SettingsScreen } from './SettingsScreen'

const UsersPermissionsMount = lazyScreen(
  () => import('../../hr/permissions/UsersPermissionsMount'),
  'UsersPermissionsMount',
)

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
            <section data-sec="users" className="min-w-0 lg:col-span-2">
              <UsersPermissionsMount />
            </section>
            <section data-sec="audit" className="min-w-0 lg:col-span-2">
              <AuditLogPanel settings={settings} />
            </section>
          </>
        )
      }
    />
  )
}
