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

const TIME = /^(?:(\d{4})-(\d\d)-(\d\d)|(\d\d?)[/-](\d\d?)[/-](\d{4}))[ T](\d\d?):(\d\d)(?::(\d\d))?/
/** Some count to twelve twice. */
const HALF = /^\s*(?:(a\.?m|ص)|(p\.?m|م))(?!\p{L})/iu

/** The instant at which a terminal's own clock showed this; its offset is in minutes from UTC. Empty for what is no time. */
export function parseDeviceTime(text: string, offset = RIYADH): string {
  const found = TIME.exec(text.trim())
  if (!found) return ''
  const [year, month, day] = found[1] ? [found[1], found[2], found[3]] : [found[6], found[5], found[4]]
  const [shown, minute, second] = [found[7], found[8], found[9] ?? 0].map(Number)
  const [, morning, evening] = HALF.exec(text.trim().slice(found[0].length)) ?? []
  const hour = morning && shown === 12 ? 0 : evening && shown < 12 ? shown + 12 : shown
  if (Number(month) < 1 || Number(month) > 12 || Number(day) < 1 || Number(day) > 31 || hour > 23 || minute > 59)
    return ''
  const clock = Date.UTC(Number(year), Number(month) - 1, Number(day), hour, minute, second)
  return new Date(clock - offset * MINUTE_MS).toISOString()
}

/** What a terminal's clock shows at an instant. */
export function deviceLocalTime(instant: string, offset = RIYADH): { date: string; time: string } {
  const clock = new Date(Date.parse(instant) + offset * MINUTE_MS).toISOString()
  return { date: clock.slice(0, 10), time: clock.slice(11, 16) }
}

const DIRECTIONS: Record<string, 'in' | 'out' | undefined> = {
  ...{ in: 'in', i: 'in', 0: 'in', دخول: 'in' },
  ...{ out: 'out', o: 'out', 1: 'out', خروج: 'out' },
}

/** The presses in a log as the software of terminals exports it: user, time, and perhaps the direction. */
export function parseDeviceLog(text: string, offset = RIYADH): LogLine[] {
  const lines = text
    .split('\n')
    .map(line => line.trim())
    .filter(line => line !== '')
    .map((line, place): LogLine => {
      const cells = line.split(/[\t;,]/).map(cell => cell.trim().replace(/^"|"$/g, ''))
      const [user, moment = '', next = ''] = cells
      let at = parseDeviceTime(moment, offset)
      // Some keep the date and the time apart.
      const apart = !at && cells.length > 2
      if (apart) at = parseDeviceTime(`${moment} ${next}`, offset)
      const dir = DIRECTIONS[((apart ? cells[3] : next) ?? '').toLowerCase()] ?? ''
      return { line: place + 1, user, at, dir, err: !user ? 'user' : !at ? 'time' : '' }
    })
  return lines[0] && !lines[0].at ? lines.slice(1) : lines
}
