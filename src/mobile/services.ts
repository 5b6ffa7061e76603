import { createElement, type ReactNode } from 'react'
import { lazyScreen } from '../foundation/kit/screens/lazyScreen'
import { SkeletonList } from './pieces'
import type { ServiceKey, ServiceProps } from './serviceProps'

const Waiting = () => createElement(SkeletonList)

const Feed = lazyScreen(() => import('./company/FeedList'), 'FeedList', Waiting)

/** The screen of each service; its code comes when it is first opened. */
export const SERVICES: Record<ServiceKey, (props: ServiceProps) => ReactNode> = {
  req: lazyScreen(() => import('./requests/EmployeeRequestsScreen'), 'EmployeeRequestsScreen', Waiting),
  msg: lazyScreen(() => import('./messages/MessagesTab'), 'MessagesTab', Waiting),
  notes: lazyScreen(() => import('./notes/NotesScreen'), 'NotesScreen', Waiting),
  scan: lazyScreen(() => import('./scanner/ScannerScreen'), 'ScannerScreen', Waiting),
  team: lazyScreen(() => import('./team/TeamScreen'), 'TeamScreen', Waiting),
  voice: lazyScreen(() => import('./voice/VoiceNotesScreen'), 'VoiceNotesScreen', Waiting),
  dir: lazyScreen(() => import('./company/PhoneDirectory'), 'PhoneDirectory', Waiting),
  log: lazyScreen(() => import('./work/AttendanceLogScreen'), 'AttendanceLogScreen', Waiting),
  pay: lazyScreen(() => import('./work/PayslipsScreen'), 'PayslipsScreen', Waiting),
  hol: lazyScreen(() => import('./work/HolidaysScreen'), 'HolidaysScreen', Waiting),
  myday: lazyScreen(() => import('./work/MyWeekScreen'), 'MyWeekScreen', Waiting),
  me: lazyScreen(() => import('./work/ProfileScreen'), 'ProfileScreen', Waiting),
  'feed:news': Feed,
  'feed:decisions': Feed,
  'feed:jobs': Feed,
  'feed:meetings': Feed,
  'feed:celebrations': Feed,
  'feed:achievements': Feed,
}
