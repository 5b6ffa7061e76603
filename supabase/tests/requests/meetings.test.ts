/*
 * Runs the meetings-create function and the meetings table through real client logins, with a
 * local HTTP server in Zoom's place. The function is served from a temporary folder whose .env the
 * tests rewrite, so settings can change while the backend runs. Before each test a new owner is
 * made, and with him a company that has no meetings and no links counted yet. The server, its log
 * of requests and the .env outlive a single test.
 */
import { mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../../../backend/testing'

let backend: TestBackend
let owner: SupabaseClient
let company: string
let folder: string
let functionsDir: string

/** Plays Zoom, and keeps what it was asked. */
let zoom: Server
/**
 * Read anew at each request, so a test can change what the server answers between two calls.
 */
let joinUrl: string
/**
 * Grows over the whole run and isn't emptied. The Zoom test relies on its own requests being the
 * first in it.
 */
const asked: { path?: string; authorization?: string; body: string }[] = []

/**
 * Replaces the whole .env, so settings({}) also removes what was set before.
 */
const settings = (values: Record<string, string>) =>
  writeFile(
    join(functionsDir, '.env'),
    Object.entries(values).map(([name, value]) => `${name}=${value}\n`),
  )

beforeAll(async () => {
  // The path '/token' gets an access token and any other path a meeting with the current joinUrl.
  // Port 0 lets the system pick a free one, which is why the test asks for the address later.
  zoom = createServer(async (request, response) => {
    let body = ''
    for await (const part of request) body += part
    asked.push({ path: request.url, authorization: request.headers.authorization, body })
    response.end(JSON.stringify(request.url === '/token' ? { access_token: 'for-an-hour' } : { join_url: joinUrl }))
  }).listen(0, '127.0.0.1')
  folder = await mkdtemp(join(tmpdir(), 'functions-'))
  functionsDir = join(folder, 'functions')
  await mkdir(functionsDir)
  // The configuration and the function are links to the real ones, while the folder around them is
  // temporary, so the .env is written outside the source tree. The functions folder must exist
  // before the link inside it can be made.
  for (const name of ['config.toml', 'functions/meetings-create']) {
    await symlink(join(import.meta.dirname, '..', '..', name), join(folder, name))
  }
  backend = await testBackend({ functionsDir, log: () => {} })
})
beforeEach(async () => {
  owner = await backend.owner()
  // The owner's user id serves as the company's id in the queries below.
  company = (await owner.auth.getUser()).data.user!.id
})
afterAll(async () => {
  zoom.close()
  await backend.close()
  await rm(folder, { recursive: true })
})

/**
 * Starts from an ordinary new login and makes it staff by a row in staff_logins, written through
 * the database handle. The login is returned, ready to act for the current company.
 */
async function staff(permissions: Record<string, unknown>, staff_id = 'e1') {
  const login = await backend.owner()
  const { user } = (await login.auth.getUser()).data
  await backend.db.query(
    'insert into staff_logins (user_id, company_id, staff_id, permissions) values ($1, $2, $3, $4)',
    [user!.id, company, staff_id, { ver: 2, ...permissions }],
  )
  return login
}

/**
 * 09:00 at +03:00 is 06:00 in UTC, the time that the request to Zoom must carry.
 */
const meeting = { provider: 'jitsi', title: 'خطة الأسبوع', starts_at: '2026-10-01T09:00:00+03:00', duration_min: 45 }

/** The link, or the code of the refusal. */
async function create(by: SupabaseClient, body: Record<string, unknown> = {}): Promise<string> {
  const { data, error } = await by.functions.invoke('meetings-create', { body: { ...meeting, ...body } })
  // For a refusal, the error's context is the HTTP response, and the code stands in its JSON body.
  return error ? (await error.context.json()).error : data.link
}

test('Zoom makes a meeting in its own account, with the credentials of the settings', async () => {
  await settings({})
  expect(await create(owner, { provider: 'zoom' })).toBe('zoom_not_configured')

  const address = `http://127.0.0.1:${(zoom.address() as AddressInfo).port}`
  const account = { ZOOM_ACCOUNT_ID: 'navo', ZOOM_CLIENT_ID: 'id', ZOOM_CLIENT_SECRET: 'secret' }
  await settings({ ...account, ZOOM_TOKEN_URL: `${address}/token`, ZOOM_API_URL: address })
  joinUrl = 'https://us02web.zoom.us/j/123'
  expect(await create(owner, { provider: 'zoom' })).toBe(joinUrl)
  // The first entry is the token request, which also shows that the attempt without settings asked
  // the server for nothing.
  const [token, made] = asked
  expect(token).toEqual({
    path: '/token',
    authorization: `Basic ${btoa('id:secret')}`,
    body: 'grant_type=account_credentials&account_id=navo',
  })
  expect(made).toMatchObject({ path: '/users/me/meetings', authorization: 'Bearer for-an-hour' })
  expect(JSON.parse(made.body)).toEqual({
    topic: meeting.title,
    type: 2,
    start_time: '2026-10-01T06:00:00Z',
    duration: 45,
    timezone: 'Asia/Riyadh',
  })

  // What comes to nothing doesn't count towards the links of the day.
  joinUrl = 'javascript:alert(1)'
  // Zoom's answer is not taken over blindly: a link with the javascript: scheme makes the whole
  // call fail.
  expect(await create(owner, { provider: 'zoom' })).toBe('failed')
  const { rows } = await backend.db.query('select made from app.meeting_links where company_id = $1', [company])
  // Two calls reached the server and one gave a link, so the count is 1.
  expect(rows).toEqual([{ made: 1 }])
  // A company's own login is refused the function that takes a link off the count.
  expect((await owner.rpc('uncount_meeting_link', { p_user: company })).error?.code).toBe('42501')
})

test('each company has so many links a day, however many it asks for at once', async () => {
  // All 33 calls start together, so the limit has to hold under concurrency: 30 get a link and 3
  // are refused. The Set shows that the 30 links differ from each other.
  const links = await Promise.all(Array.from({ length: 33 }, () => create(owner)))
  expect(links.filter(link => link === 'daily_limit')).toHaveLength(3)
  expect(new Set(links.filter(link => /^https:\/\/meet\.jit\.si\/NAVO-[0-9a-f]{20}$/.test(link))).size).toBe(30)

  expect(await create(await backend.owner())).toMatch(/^https:/)
  // Moving the counted day back by one stands in for the passing of a day, after which the same
  // company gets links again.
  await backend.db.query('update app.meeting_links set day = day - 1 where company_id = $1', [company])
  expect(await create(owner)).toMatch(/^https:/)
})

test('only who calls meetings makes links, and only for a real meeting', async () => {
  expect(await create(await staff({ views: ['sales'] }))).toBe('not_allowed')
  expect(await create(await staff({ approvals: ['hr'] }))).toMatch(/^https:/)
  expect(await create(backend.client())).toBe('unauthorized')
  // Each entry replaces one field of an otherwise valid meeting, so the refusal can be due to that
  // field alone.
  for (const wrong of [{ provider: 'meet' }, { starts_at: 'soon' }, { duration_min: 1e9 }, { title: null }]) {
    expect(await create(owner, wrong)).toBe('bad_request')
  }
})

test('a meeting and its link are for those who are invited', async () => {
  const hr = await staff({ views: ['hr'], approvals: ['hr'] }, 'hr')
  const seller = await staff({ views: ['sales'] }, 'seller')
  const call = (audience: string, link = 'https://meet.jit.si/NAVO-1') => {
    // The title repeats the audience, so the lists of titles below say directly which audiences a
    // person was shown.
    const starts_at = new Date().toISOString()
    return hr.from('meetings').insert({ title: audience, starts_at, audience, link }).select()
  }
  for (const audience of ['all', 'dept:hr', 'dept:sales']) await call(audience).throwOnError()
  // 23514 is PostgreSQL's code for a violated check constraint, so the table itself turns this
  // link down.
  expect((await call('all', 'javascript:alert(1)')).error?.code).toBe('23514')

  const rooms = ['dept:hr', 'dept:sales']
  // The rooms are the caller's claim. By default both departments are asked for, so the seller's
  // result shows that asking for dept:hr doesn't bring its meeting.
  const told = async (by: SupabaseClient, p_rooms = rooms) => {
    const { data: news } = await by.rpc('team_news', { p_rooms }).throwOnError()
    return news.meetings.map(({ title }: { title: string }) => title).sort()
  }
  // Reads the table directly as well and expects the same titles from team_news, so the two ways
  // of reading can't drift apart unnoticed.
  const seen = async (by: SupabaseClient) => {
    const table = await by.from('meetings').select('title').order('title').throwOnError()
    expect(await told(by)).toEqual(table.data.map(({ title }) => title))
    return table.data.map(({ title }) => title)
  }
  expect(await seen(hr)).toEqual(['all', ...rooms])
  expect(await seen(seller)).toEqual(['all', 'dept:sales'])
  expect(await seen(await backend.owner())).toEqual([])
  // A seller at the company's own screen.
  expect(await told(owner, ['dept:sales'])).toEqual(['all', 'dept:sales'])
  // The seller can see this meeting, yet his change ends in an error and not in an update of no
  // rows.
  expect((await seller.from('meetings').update({ status: 'cancelled' }).eq('title', 'all')).error?.code).toBe('42501')
})

test('a cancelled meeting can be cancelled again, and no more be moved', async () => {
  const change = (changes: object) => owner.from('meetings').update(changes).eq('title', 'Plans').select('status')
  await owner
    .from('meetings')
    .insert({ title: 'Plans', starts_at: '2026-03-01T07:00Z', audience: 'all' })
    .throwOnError()
  // Moving and cancelling in one update is allowed, since the meeting is still scheduled when it
  // starts.
  await change({ starts_at: '2026-03-02T07:00Z', status: 'cancelled' }).throwOnError()
  // As after a lost answer.
  expect((await change({ status: 'cancelled' })).data).toEqual([{ status: 'cancelled' }])
  // Once cancelled, it can neither get another time nor be set back to scheduled.
  for (const changes of [{ starts_at: '2026-03-03T07:00Z' }, { status: 'scheduled' }]) {
    expect((await change(changes)).error?.code).toBe('42501')
  }
})
