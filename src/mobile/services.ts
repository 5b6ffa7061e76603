import { createElement, type ReactNode } from 'react'
import { lazyScreen } from '../foundation/kit/lazyScreen'
import { SkeletonList } from './pieces'
import type { ServiceKey, ServiceProps } from './serviceProps'

const Waiting = () => createElement(SkeletonList)

/** The screen of each service; its code comes when it is first opened. */
export const SERVICES: Partial<Record<ServiceKey, (props: ServiceProps) => ReactNode>> = {
  req: lazyScreen(() => import('./requests/EmployeeRequestsScreen'), 'EmployeeRequestsScreen', Waiting),
  msg: lazyScreen(() => import('./messages/MessagesTab'), 'MessagesTab', Waiting),
  notes: lazyScreen(() => import('./notes/NotesScreen'), 'NotesScreen', Waiting),
  scan: lazyScreen(() => import('./scanner/ScannerScreen'), 'ScannerScreen', Waiting),
  team: lazyScreen(() => import('./team/TeamScreen'), 'TeamScreen', Waiting),
  voice: lazyScreen(() => import('./voice/VoiceNotesScreen'), 'VoiceNotesScreen', Waiting),
}
