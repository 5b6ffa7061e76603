import type { User } from '@supabase/supabase-js'
import { useCallback, useEffect, useMemo, useState } from 'react'
import type { UserAccess } from '../../foundation/access/permissions'
import type { ViewKey } from '../../foundation/access/views'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { Modal } from '../../foundation/kit/Modal'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { AppFrame } from './AppFrame'
import { ComingScreen } from './ComingScreen'
import type { ActingEmployee } from './useActing'
import { useBackProtocol } from './useBackProtocol'
import { useNavigation } from './useNavigation'
import { type Workspace, WorkspaceContext } from './workspace'

interface WorkspaceRootProps {
  user: User
  isPlatformOwner: boolean
  isAdmin: boolean
  access: UserAccess
  acting: ActingEmployee | null
  lock: () => void
  signOut: () => Promise<void>
}

/** Everything behind the gates: the rights and the ways around, handed to the frame and the screens. */
export function WorkspaceRoot({ user, isPlatformOwner, isAdmin, access, acting, lock, signOut }: WorkspaceRootProps) {
  const { t } = useLanguage()
  const navigation = useNavigation(access.views)
  const { view, goTab, forceView } = navigation
  const workflowReady = useStore(tenantContext, context => context.req === true)
  /** The request form of companies without the workflow: the type to start with, if one was chosen. */
  const [olderRequest, setOlderRequest] = useState<{ type: string | null } | null>(null)

  const submitNew = useCallback(
    (type: string | null) => {
      if (workflowReady) goTab('requests', { newType: type ?? true })
      else setOlderRequest({ type })
    },
    [workflowReady, goTab],
  )

  const signOutAll = useCallback(() => {
    lock()
    return signOut()
  }, [lock, signOut])

  useBackProtocol(true, {
    atHome: view === 'hub',
    goHome: () => forceView('hub'),
    confirmExit: () => window.confirm(t('confirm_exit_app')),
    signOut: signOutAll,
  })

  // A view whose right was withdrawn gives way to one that is left.
  useEffect(() => {
    if (!access.views.includes(view)) forceView((access.views[0] as ViewKey | undefined) ?? 'hub')
  }, [access.views, view, forceView])

  const workspace = useMemo(
    (): Workspace => ({
      user,
      isPlatformOwner,
      isAdmin,
      access,
      acting,
      actorName: acting?.name || t('owner_name_label'),
      navigation: { ...navigation, submitNew },
      lock,
      signOutAll,
    }),
    [user, isPlatformOwner, isAdmin, access, acting, t, navigation, submitNew, lock, signOutAll],
  )

  return (
    <WorkspaceContext value={workspace}>
      <AppFrame />
      <Modal open={olderRequest !== null} title={t('submit_online_request')} onClose={() => setOlderRequest(null)}>
        <ComingScreen view="requests" />
      </Modal>
    </WorkspaceContext>
  )
}
