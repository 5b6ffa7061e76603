import { dateReader } from '../../foundation/text/dateReader'

const MINUTE_MS = 60_000
const RIYADH = 180

export interface LogLine {
  /** Among those that aren't empty. */
  line: number
  user: string
  /** ISO, in UTC; empty when the time can't be read. */
  at: string
  dir: 'in' | 'out' | ''
  err: 'user' | 'time' | ''
}

const TIME = /^.*?\d[\sT,]+(\d\d?):(\d\d)(?::(\d\d))?/
/** Some count to twelve twice. */
const HALF = /^\s*(?:(a\.?m|ص)|(p\.?m|م))(?!\p{L})/iu

/**
 * The instant at which a terminal's own clock showed this; its offset is in minutes from UTC. Empty for what is no time. In a
 * log the other lines tell whether the day or the month comes first.
 */
export function parseDeviceTime(text: string, offset = RIYADH, { read } = dateReader([text])): string {
  const found = TIME.exec(text.trim())
  const date = found && read(text)
  if (!date) return ''
  const [shown, minute, second] = [found[1], found[2], found[3] ?? 0].map(Number)
  const [, morning, evening] = HALF.exec(text.trim().slice(found[0].length)) ?? []
  const hour = morning && shown === 12 ? 0 : evening && shown < 12 ? shown + 12 : shown
  if (hour > 23 || minute > 59) return ''
  return new Date(Date.parse(date) + ((hour * 60 + minute - offset) * 60 + second) * 1000).toISOString()
}

/** What a terminal's clock shows at an instant. */
export function deviceLocalTime(instant: string, offset = RIYADH): { date: string; time: string } {
  const clock = new Date(Date.parse(instant) + offset * MINUTE_MS).toISOString()
  return { date: clock.slice(0, 10), time: clock.slice(11, 16) }
}

const DIRECTIONS: Record<string, 'in' | 'out' | undefined> = {
  in: 'in',
  i: 'in',
  0: 'in',
  دخول: 'in',
  out: 'out',
  o: 'out',
  1: 'out',
  خروج: 'out',
}

/** How programs head the user's number, the surest first: some number the lines as well. */
const USER_HEADINGS = [
  /^(ac|en|emp|user|person|staff|badge).*(no|id|code|number)\b|^رقم (الموظف|المستخدم|البصمة)/i,
  /^(no|id|pin|الرقم|رقم)\.?$/i,
]

/**
 * The presses in a log as the software of terminals exports it: the user first, unless its heading stands elsewhere, then the
 * time and perhaps the direction. Some put his name and department in between.
 */
export function parseDeviceLog(text: string, offset = RIYADH): LogLine[] {
  const rows = text
    .split('\n')
    .map(line => line.trim())
    .filter(line => line !== '')
    .map(line => line.split(/[\t;,]/).map(cell => cell.trim().replace(/^["']|"$/g, '')))
  const columns = Math.min(10, Math.max(0, ...rows.slice(0, 50).map(cells => cells.length)))
  let column = 1
  let days = dateReader(rows.map(cells => cells[column] ?? ''))
  for (let later = 2; !days.any && later < columns; later++) {
    const found = dateReader(rows.map(cells => cells[later] ?? ''))
    if (found.any) [column, days] = [later, found]
  }
  const heads = rows[0] && !days.read(rows[0][column] ?? '') ? rows[0] : []
  const numbered = USER_HEADINGS.map(heading => heads.findIndex(head => heading.test(head))).find(at => at >= 0) ?? 0
  const lines = rows.map((cells, place): LogLine => {
    const user = cells[numbered] ?? ''
    const [moment = '', next = '', last = ''] = cells.slice(column)
    let at = parseDeviceTime(moment, offset, days)
    // Some keep the date and the time apart.
    const apart = !at && next !== ''
    if (apart) at = parseDeviceTime(`${moment} ${next}`, offset, days)
    const dir = DIRECTIONS[(apart ? last : next).toLowerCase()] ?? ''
    return { line: place + 1, user, at, dir, err: !user ? 'user' : !at ? 'time' : '' }
  })
  return lines[0] && !lines[0].at ? lines.slice(1) : lines
}

/** The first and the last day of a log: whoever sees the whole year there knows that its months were taken for days. */
export function daysRead(lines: readonly LogLine[], offset?: number): { from: string; to: string } | null {
  let [first, last] = ['', '']
  for (const { at } of lines) {
    if (!first || at < first) first = at
    if (at > last) last = at
  }
  return first ? { from: deviceLocalTime(first, offset).date, to: deviceLocalTime(last, offset).date } : null
}
