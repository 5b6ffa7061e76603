import { UserGuideScreen } from '../../admin/guide/UserGuideScreen'
import type { ViewKey } from '../../foundation/access/views'
import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { HUB_TABS } from './hubTabs'

export function UserGuideMount() {
  const { access, navigation, hasScreen } = useWorkspace()
  const settings = useCompanySettings()

  function isBuilt(view: ViewKey, tab?: string): boolean {
    const known = HUB_TABS[view]?.find(({ key }) => key === tab)
    return hasScreen(view) && (!known || Boolean(known.Screen))
  }

  return (
    <UserGuideScreen
      go={navigation.goTab}
      allowedViews={access.views}
      company={settings?.company_name ?? ''}
      isBuilt={isBuilt}
    />
  )
}
