import type { ComponentType } from 'react'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import type { checkInText } from './texts'

interface ShiftSection {
  key: Parameters<typeof checkInText>[1]
  /** Reads its own tables. A section without one isn't offered yet. */
  Screen?: ComponentType
  /** Has nothing to show where the database lacks shifts. */
  needsShifts?: boolean
}

/** What the shifts tab holds, in the order of its buttons. */
export const SHIFT_SECTIONS: ShiftSection[] = [
  {
    key: 'live',
    needsShifts: true,
    Screen: lazyScreen(() => import('../board/LiveAttendanceBoard'), 'LiveAttendanceBoard'),
  },
  { key: 'policy', Screen: lazyScreen(() => import('../policies/WorkPolicyEditor'), 'WorkPolicyEditor') },
  { key: 'sheet', needsShifts: true, Screen: lazyScreen(() => import('./DailySheet'), 'DailySheet') },
  { key: 'month', Screen: lazyScreen(() => import('./MonthSummary'), 'MonthSummary') },
  { key: 'shifts', Screen: lazyScreen(() => import('../shifts/ShiftsPanel'), 'ShiftsPanel') },
  { key: 'assign', Screen: lazyScreen(() => import('../shifts/ShiftAssignmentsPanel'), 'ShiftAssignmentsPanel') },
  { key: 'rotations', Screen: lazyScreen(() => import('../shifts/RotationsPanel'), 'RotationsPanel') },
  { key: 'members', Screen: lazyScreen(() => import('../shifts/ProjectMembersPanel'), 'ProjectMembersPanel') },
  { key: 'sites', Screen: lazyScreen(() => import('../sites/SitesSection'), 'SitesSection') },
  { key: 'ramadan', Screen: lazyScreen(() => import('../policies/SeasonalHoursPanel'), 'SeasonalHoursPanel') },
  { key: 'remote', Screen: lazyScreen(() => import('../policies/RemoteDaysPanel'), 'RemoteDaysPanel') },
]
