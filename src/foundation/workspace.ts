import type { User } from '@supabase/supabase-js'
import { createContext, useContext } from 'react'
import type { UserAccess } from './access/permissions'
import type { ViewKey } from './access/views'
import type { Employee, Meeting } from './backend/schema'
import type { ScreenHint } from './kit/screens/navHints'

/** The employee who works now: one of the register, or as much as is known of a login without an entry there. */
export interface ActingEmployee extends Partial<Employee> {
  id: string
  name: string
}

/** A wish to open the new-document form of a list; `ts` makes each wish a new one. */
export interface OpenFormRequest {
  view: ViewKey
  /** Of the list, where the view has several. */
  tab?: string
  ts: number
}

export interface Navigation {
  view: ViewKey
  openFormRequest: OpenFormRequest | null
  formOpened: () => void
  switchView: (view: ViewKey) => void
  goTo: (view: ViewKey, options?: { openForm?: boolean }) => void
  /** Opens a view as the hint says. Whoever hasn't the right to it is told, and stays. */
  goTab: (view: ViewKey, hint?: ScreenHint) => void
  /** Changes the view without asking about unsaved input: the caller did, or the right to the view is gone. */
  forceView: (view: ViewKey) => void
}

/** Who works, with which rights, and the ways around: what the frame and the screens' mounts read. */
export interface Workspace {
  user: User
  isAdmin: boolean
  access: UserAccess
  acting: ActingEmployee | null
  /** The name that records bear: the acting employee's, or the one word for the owner. */
  actorName: string
  navigation: Navigation & {
    /** Starts a request of this type; null leaves the type to the user. */
    submitNew: (type: string | null) => void
  }
  openMessages: () => void
  /** Plans a meeting. */
  openScheduler: () => void
  /** Takes the user to a meeting by its link, if that is one. */
  joinMeeting: (meeting: Meeting) => void
  /** Asks who is standing there; null where nobody would be asked. */
  lock: (() => void) | null
  signOutAll: () => Promise<void>
}

export const WorkspaceContext = createContext<Workspace | null>(null)

export function useWorkspace(): Workspace {
  const workspace = useContext(WorkspaceContext)
  if (!workspace) throw new Error('This is only shown inside the workspace')
  return workspace
}
