import type { FreeDay } from '../attendance/phone/phoneDay'

/** Why nobody is expected today; the first page and the week say it alike. */
export const freeDayText = ({ kind, name }: FreeDay): string =>
  kind === 'rest' ? 'اليوم عطلة أسبوعية.' : kind === 'leave' ? 'اليوم إجازة معتمدة لك.' : `إجازة رسمية: ${name ?? ''}`
