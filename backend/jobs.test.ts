import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from './database'
import { nextRun, runDueJobs } from './jobs'
import { testDatabase } from './testing'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

test.each([
  ['0 0 * * *', '2026-03-01T00:00:30Z', '2026-03-02T00:00:00Z'],
  ['*/15 8-16 * * 1-5', '2026-03-06T16:45:00Z', '2026-03-09T08:00:00Z'],
  ['5,35 * * * *', '2026-12-31T23:35:00Z', '2027-01-01T00:05:00Z'],
  ['0 3 1 * 5', '2026-03-02T00:00:00Z', '2026-03-06T03:00:00Z'],
  ['0 3 * * 7', '2026-03-02T00:00:00Z', '2026-03-08T03:00:00Z'],
  ['0 0 29 2 *', '2026-03-02T00:00:00Z', '2028-02-29T00:00:00Z'],
  ['30 seconds', '2026-03-02T00:00:00Z', '2026-03-02T00:00:30Z'],
])('"%s" after %s runs at %s', (schedule, after, expected) => {
  expect(nextRun(schedule, new Date(after))).toEqual(new Date(expected))
})

test('a date that never comes ends the search', () => {
  expect(nextRun('0 0 31 2 *', new Date('2026-01-01T00:00:00Z'))).toBeNull()
})

test('due jobs run once, also after days off, and one that fails stops no other', async () => {
  await db.exec(`
    delete from cron.job;
    create table public.ticks (job text);
    alter table public.ticks owner to deployer;
    select cron.schedule('broken', '0 0 * * *', 'insert into ticks values (''broken''); select 1 / 0');
    select cron.schedule('nightly', '0 0 * * *', 'insert into ticks values (''nightly'')');
    select cron.schedule('stopped', '0 0 * * *', 'insert into ticks values (''stopped'')');
    update cron.job set active = false where jobname = 'stopped';
    update cron.job set scheduled_at = '2026-03-01T12:00:00Z'`)
  const ticks = async () => (await db.query<{ job: string }>('select job from ticks')).rows.map(row => row.job)

  await runDueJobs(db, new Date('2026-03-01T23:59:00Z'))
  expect(await ticks()).toEqual([])
  await runDueJobs(db, new Date('2026-03-05T08:00:00Z'))
  await runDueJobs(db, new Date('2026-03-05T08:01:00Z'))
  expect(await ticks()).toEqual(['nightly'])
  const runs = await db.query('select status, return_message from cron.job_run_details order by runid')
  expect(runs.rows).toEqual([
    { status: 'failed', return_message: 'division by zero' },
    { status: 'succeeded', return_message: null },
  ])
})

test('a schedule that nobody can read is refused at once', async () => {
  await expect(db.query("select cron.schedule('x', 'every day', 'select 1')")).rejects.toThrow('job_schedule_check')
})

test('a job that was cut off runs again, and what it had stored by then stays', async () => {
  await db.exec(`
    delete from cron.job;
    create table public.steps (step int);
    alter table public.steps owner to deployer;
    select cron.schedule('long', '0 0 * * *', 'do $$ begin insert into steps values (1); commit; perform 1 / 0; end $$');
    update cron.job set scheduled_at = '2026-03-01T12:00:00Z';
    insert into cron.job_run_details (jobid, status, start_time) select jobid, 'running', '2026-03-02T00:00:00Z' from cron.job`)
  await runDueJobs(db, new Date('2026-03-02T00:01:00Z'))
  await runDueJobs(db, new Date('2026-03-02T00:02:00Z'))
  expect((await db.query('select step, current_user::text as role from steps')).rows).toEqual([
    { step: 1, role: 'postgres' },
  ])
})

test('a clock that ran ahead once holds up no job', async () => {
  await db.exec(`
    delete from cron.job;
    delete from cron.job_run_details;
    create table public.nights (night int);
    alter table public.nights owner to deployer;
    select cron.schedule('nightly', '0 0 * * *', 'insert into nights values (1)');
    update cron.job set scheduled_at = '2026-03-01T12:00:00Z'`)
  for (const now of ['2031-01-01T08:00:00Z', '2026-03-02T08:00:00Z', '2026-03-02T09:00:00Z', '2026-03-03T08:00:00Z']) {
    await runDueJobs(db, new Date(now))
  }
  expect((await db.query('select night from nights')).rows).toHaveLength(3)
})
