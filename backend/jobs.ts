import type { PGlite } from './database'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

/** When a job runs next after a moment, or null when its date never comes. Schedules are in UTC, as on the hosted service. */
export function nextRun(schedule: string, after: Date): Date | null {
  const seconds = /^(\d+) seconds?$/.exec(schedule)
  if (seconds) return new Date(after.getTime() + Number(seconds[1]) * 1000)

  const [minutes, hours, days, months, weekdays] = schedule.split(' ')
  const dayMatches = (at: Date) => {
    const inMonth = matches(days, at.getUTCDate(), 1)
    const inWeek = matches(weekdays, at.getUTCDay(), 0) || (at.getUTCDay() === 0 && matches(weekdays, 7, 0))
    // Two restricted day fields mean either of them.
    return days.startsWith('*') || weekdays.startsWith('*') ? inMonth && inWeek : inMonth || inWeek
  }

  // Leap days are at most eight years apart.
  const end = after.getTime() + 9 * 366 * DAY
  let time = (Math.floor(after.getTime() / MINUTE) + 1) * MINUTE
  while (time < end) {
    const at = new Date(time)
    if (!matches(months, at.getUTCMonth() + 1, 1) || !dayMatches(at)) time = (Math.floor(time / DAY) + 1) * DAY
    else if (!matches(hours, at.getUTCHours(), 0)) time = (Math.floor(time / (60 * MINUTE)) + 1) * 60 * MINUTE
    else if (!matches(minutes, at.getUTCMinutes(), 0)) time += MINUTE
    else return at
  }
  return null
}

// A field is a list of ranges, each with an optional step: "*", "1-5", "0,30".
function matches(field: string, value: number, first: number): boolean {
  return field.split(',').some(part => {
    const [range, step] = part.split('/')
    const [from, to = step ? Number.POSITIVE_INFINITY : from] =
      range === '*' ? [first, Number.POSITIVE_INFINITY] : range.split('-').map(Number)
    return value >= from && value <= to && (value - from) % Number(step ?? 1) === 0
  })
}

interface Job {
  jobid: number
  schedule: string
  command: string
  since: Date
}

/**
 * Runs the jobs whose time has come, one after the other. A job whose time passed while the machine was off runs once:
 * a shop's computer is seldom on at three in the morning. One that was cut off runs again. What lies in the future was
 * noted by a clock that ran ahead.
 */
export async function runDueJobs(db: PGlite, now = new Date()): Promise<void> {
  const jobs = await db.query<Job>(
    `select jobid, schedule, command,
       greatest(to_timestamp(0), (
         select max(known) from (
           select scheduled_at as known union all
           select start_time from cron.job_run_details as run where run.jobid = job.jobid and status <> 'running'
         ) as times where known < $1::timestamptz + interval '1 hour'
       )) as since
     from cron.job where active order by jobid`,
    [now],
  )
  for (const job of jobs.rows) {
    const due = nextRun(job.schedule, job.since)
    if (due && due <= now) await runJob(db, job, now)
  }
}

async function runJob(db: PGlite, job: Job, now: Date): Promise<void> {
  const run = await db.query<{ runid: number }>(
    `insert into cron.job_run_details (jobid, command, status, start_time) values ($1, $2, 'running', $3) returning runid`,
    [job.jobid, job.command, now],
  )
  let failure: string | null = null
  try {
    await runAlone(db, job.command)
  } catch (error) {
    failure = error instanceof Error ? error.message : String(error)
  }
  await db.query(
    'update cron.job_run_details set status = $2, return_message = $3, end_time = clock_timestamp() where runid = $1',
    [run.rows[0].runid, failure === null ? 'succeeded' : 'failed', failure],
  )
}

/** Outside a transaction, as on the hosted service, so that a long job can store what it has done so far. */
async function runAlone(db: PGlite, command: string): Promise<void> {
  // Nobody else uses the connection until this ends, which the embedded database promises to transactions only.
  await db.transaction(async tx => {
    await tx.exec('commit; set role deployer')
    try {
      await tx.exec(command)
    } finally {
      await tx.exec('reset role')
      await tx.exec('begin')
    }
  })
}
