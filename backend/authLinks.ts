import { type AuthContext, AuthRefusal } from './authRequests'
import { secretToken, startSession, tokenHash } from './authSessions'
import { keepMail, type Mail } from './mails'

/** Where a mail's link leads in the end: a page on this machine, whatever the request asked for. */
function returnAddress(request: Request, context: AuthContext): URL {
  const asked = new URL(request.url).searchParams.get('redirect_to') ?? ''
  const page = new URL(URL.canParse(asked) ? asked : context.url)
  // Pages under development have a port of their own.
  const isHere = page.protocol === 'http:' && ['localhost', '127.0.0.1'].includes(page.hostname)
  return isHere ? page : new URL(context.url)
}

/** Mails a link that signs a user in once; it replaces the one mailed before. */
export async function mailLink(
  request: Request,
  context: AuthContext,
  user: { id: string; email: string },
  purpose: Mail['purpose'],
): Promise<void> {
  const token = secretToken()
  const kept = await context.db.query(
    `insert into auth.one_time_tokens as last (user_id, token_type, token_hash) values ($1, $2, $3)
     on conflict (user_id, token_type) do update set token_hash = excluded.token_hash, created_at = now()
       where last.created_at < now() - interval '60 seconds'
     returning user_id`,
    [user.id, purpose, tokenHash(token)],
  )
  if (!kept.rows.length) {
    const message = 'For security purposes, you can only request this after 60 seconds.'
    throw new AuthRefusal(429, 'over_email_send_rate_limit', message)
  }
  const link = new URL('/auth/v1/verify', context.url)
  link.search = `${new URLSearchParams({ token, type: purpose, redirect_to: returnAddress(request, context).href })}`
  await keepMail(context.dataDir, { to: user.email, purpose, link: link.href })
  context.log(`Mail to ${user.email} (${purpose}): ${link.href}`)
}

/** Opens a mailed link: leads to the page with a session, or with the reason why there is none. */
export async function openLink(request: Request, context: AuthContext): Promise<Response> {
  const { searchParams } = new URL(request.url)
  const purpose = searchParams.get('type') ?? ''
  const page = returnAddress(request, context)
  try {
    const opened = await context.db.query<{ id: string }>(
      `with opened as (
         delete from auth.one_time_tokens
         where token_hash = $1 and token_type = $2 and created_at > now() - interval '1 hour' returning user_id
       )
       update auth.users set email_confirmed_at = coalesce(email_confirmed_at, now())
       from opened where id = opened.user_id returning id`,
      [tokenHash(searchParams.get('token') ?? ''), purpose],
    )
    if (!opened.rows[0]) throw new AuthRefusal(403, 'otp_expired', 'Email link is invalid or has expired')
    const session = await startSession(context, opened.rows[0].id)
    const { user: _, ...tokens } = session
    page.hash = `${new URLSearchParams(Object.entries({ ...tokens, type: purpose }).map(([k, v]) => [k, String(v)]))}`
  } catch (error) {
    if (!(error instanceof AuthRefusal)) throw error
    const reason = { error: 'access_denied', error_code: error.code, error_description: error.message }
    page.hash = `${new URLSearchParams(reason)}`
  }
  return new Response(null, { status: 303, headers: { location: page.href } })
}
