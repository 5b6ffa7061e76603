/*
 * Feeds the guide from the workspace: navigation, the user's rights and the company's name, which
 * is an empty string as long as there are no settings.
 */
import { rightsOf } from '../../foundation/access/permissions'
import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { UserGuideScreen } from './UserGuideScreen'

export function UserGuideMount() {
  const workspace = useWorkspace()
  const settings = useCompanySettings()
  return (
    <UserGuideScreen
      go={workspace.navigation.goTab}
      allowedViews={rightsOf(workspace)}
      company={settings?.company_name ?? ''}
    />
  )
}
