import { isMeetingLink, newJitsiRoomLink } from '../../../src/foundation/collaboration/meetings.ts'
import { type Call, Refusal, serveUsers } from '../_shared/serveUsers.ts'

const env = (name: string, usual = ''): string => Deno.env.get(name) || usual
const TIME_LIMIT_MS = 10_000

/** Makes the link of a meeting: a room that nobody can guess, or one of the company's account with another service. */
serveUsers(async ({ caller, service, userId, body }) => {
  const meeting = readMeeting(body)
  const account = meeting.provider === 'zoom' ? zoomAccount() : null
  // It counts before it is made, so that many calls at once don't get past the limit.
  const { error } = await caller.rpc('count_meeting_link')
  if (error?.message === 'daily_limit') throw new Refusal('daily_limit', 429)
  if (error?.code === '42501') throw new Refusal('not_allowed', 403)
  if (error) throw error
  if (!account) return { link: newJitsiRoomLink() }
  try {
    return { link: await zoomMeeting(await zoomToken(account), meeting) }
  } catch (failure) {
    await service.rpc('uncount_meeting_link', { p_user: userId })
    throw failure
  }
})

interface NewMeeting {
  provider: 'jitsi' | 'zoom'
  title: string
  startsAt: Date
  minutes: number
}

function readMeeting({ provider, title, starts_at, duration_min }: Call['body']): NewMeeting {
  const startsAt = new Date(String(starts_at))
  const minutes = Number(duration_min)
  if (
    (provider !== 'jitsi' && provider !== 'zoom') ||
    typeof title !== 'string' ||
    Number.isNaN(startsAt.getTime()) ||
    !(minutes >= 5 && minutes <= 480)
  ) {
    throw new Refusal('bad_request')
  }
  return { provider, title: title.trim().slice(0, 200), startsAt, minutes: Math.round(minutes) }
}

/** The service's own account, which all companies share. */
function zoomAccount() {
  const [account, id, secret] = ['ZOOM_ACCOUNT_ID', 'ZOOM_CLIENT_ID', 'ZOOM_CLIENT_SECRET'].map(name => env(name))
  if (!account || !id || !secret) throw new Refusal('zoom_not_configured', 503)
  return { account, id, secret }
}

async function zoomToken({ account, id, secret }: ReturnType<typeof zoomAccount>): Promise<string> {
  const { access_token } = await post(
    env('ZOOM_TOKEN_URL', 'https://zoom.us/oauth/token'),
    `Basic ${btoa(`${id}:${secret}`)}`,
    new URLSearchParams({ grant_type: 'account_credentials', account_id: account }),
  )
  return String(access_token)
}

async function zoomMeeting(token: string, { title, startsAt, minutes }: NewMeeting): Promise<string> {
  const { join_url } = await post(
    `${env('ZOOM_API_URL', 'https://api.zoom.us/v2')}/users/me/meetings`,
    `Bearer ${token}`,
    JSON.stringify({
      topic: title,
      type: 2, // at a set time
      start_time: `${startsAt.toISOString().slice(0, 19)}Z`,
      duration: minutes,
      timezone: 'Asia/Riyadh',
    }),
  )
  if (!isMeetingLink(join_url)) throw new Error(`No link of a meeting: ${join_url}`)
  return join_url
}

async function post(url: string, authorization: string, body: string | URLSearchParams) {
  const headers = { authorization, ...(typeof body === 'string' && { 'content-type': 'application/json' }) }
  const answer = await fetch(url, { method: 'POST', headers, body, signal: AbortSignal.timeout(TIME_LIMIT_MS) })
  if (!answer.ok) throw new Error(`${new URL(url).pathname} answered ${answer.status}: ${await answer.text()}`)
  const content: Record<string, unknown> = await answer.json()
  return content
}
