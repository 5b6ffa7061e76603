import { formatTimeOfDay } from '../../attendance/zoneMath'
import { dayLabel } from '../dayLabel'

/** "اليوم · 5:30 م" */
export const dueLabel = (due: string): string => `${dayLabel(due)} · ${formatTimeOfDay(due)}`
