import type { User } from '@supabase/supabase-js'
import { createContext, useContext } from 'react'
import type { UserAccess } from '../../foundation/access/permissions'
import type { LauncherNavigation } from '../navigation/QuickAccessPanel'
import type { ActingEmployee } from './useActing'
import type { Navigation } from './useNavigation'

/** Who works, with which rights, and the ways around: what the frame and the screens' mounts read. */
export interface Workspace {
  user: User
  isPlatformOwner: boolean
  isAdmin: boolean
  access: UserAccess
  acting: ActingEmployee | null
  /** The name that records bear: the acting employee's, or the owner's label. */
  actorName: string
  navigation: Navigation & LauncherNavigation
  /** Plans a meeting. */
  openScheduler: () => void
  lock: () => void
  signOutAll: () => Promise<void>
}

export const WorkspaceContext = createContext<Workspace | null>(null)

export function useWorkspace(): Workspace {
  const workspace = useContext(WorkspaceContext)
  if (!workspace) throw new Error('This is only shown inside the workspace')
  return workspace
}
