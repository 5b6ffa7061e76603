import { createHash, randomBytes } from 'node:crypto'
import { type AuthContext, AuthRefusal, type Fields } from './authRequests'
import type { Transaction } from './database'
import { readTokenOrKey, signToken } from './tokens'

const TOKEN_LIFE_S = 3600

export interface AuthUser {
  id: string
  email: string
  encrypted_password: string | null
  email_confirmed_at: Date | null
  last_sign_in_at: Date | null
  banned_until: Date | null
  raw_app_meta_data: Record<string, unknown>
  raw_user_meta_data: Record<string, unknown>
  created_at: Date
  updated_at: Date
}

/** A user as the client sees one. */
export function publicUser(user: AuthUser) {
  return {
    id: user.id,
    aud: 'authenticated',
    role: 'authenticated',
    email: user.email,
    phone: '',
    email_confirmed_at: user.email_confirmed_at,
    last_sign_in_at: user.last_sign_in_at,
    app_metadata: user.raw_app_meta_data,
    user_metadata: user.raw_user_meta_data,
    created_at: user.created_at,
    updated_at: user.updated_at,
    banned_until: user.banned_until ?? undefined,
  }
}

export const secretToken = () => randomBytes(32).toString('base64url')
/** Only hashes of tokens are stored: whoever reads the database can't sign in with them. */
export const tokenHash = (token: string) => createHash('sha256').update(token).digest('base64url')

function refuseBanned(user: AuthUser): void {
  if (user.banned_until && user.banned_until > new Date()) throw new AuthRefusal(400, 'user_banned', 'User is banned')
}

/** Signs a user in on one more device. */
export function startSession(context: AuthContext, userId: string) {
  return context.db.transaction(async tx => {
    const users = await tx.query<AuthUser>('update auth.users set last_sign_in_at = now() where id = $1 returning *', [
      userId,
    ])
    refuseBanned(users.rows[0])
    const session = await tx.query<{ id: string }>('insert into auth.sessions (user_id) values ($1) returning id', [
      userId,
    ])
    return issueTokens(tx, context, session.rows[0].id, users.rows[0])
  })
}

/**
 * Trades a refresh token for the next one. One that comes back later than a second tab would send it was stolen, unless nobody
 * has used a newer one: then its answer was lost with the network.
 */
export async function refreshSession(context: AuthContext, refreshToken: string) {
  const used = tokenHash(refreshToken)
  const next = await context.db.transaction(async tx => {
    const holders = await tx.query<AuthUser & { session_id: string; stolen: boolean }>(
      `select "user".*, token.session_id, token.used_at < now() - interval '10 seconds' and exists (
         select from auth.refresh_tokens as newer where session_id = session.id and used_at > token.used_at) as stolen
       from auth.refresh_tokens as token
       join auth.sessions as session on session.id = token.session_id
       join auth.users as "user" on "user".id = session.user_id
       where token.token_hash = $1`,
      [used],
    )
    const [holder] = holders.rows
    if (!holder) {
      throw new AuthRefusal(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found')
    }
    refuseBanned(holder)
    if (holder.stolen) {
      await tx.query('delete from auth.sessions where id = $1', [holder.session_id])
      return null
    }
    await tx.query('update auth.refresh_tokens set used_at = coalesce(used_at, now()) where token_hash = $1', [used])
    await tx.query("delete from auth.refresh_tokens where session_id = $1 and used_at < now() - interval '1 day'", [
      holder.session_id,
    ])
    return issueTokens(tx, context, holder.session_id, holder)
  })
  if (!next) throw new AuthRefusal(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used')
  return next
}

async function issueTokens(tx: Transaction, { jwtSecret }: AuthContext, sessionId: string, user: AuthUser) {
  const refreshToken = secretToken()
  await tx.query('insert into auth.refresh_tokens (token_hash, session_id) values ($1, $2)', [
    tokenHash(refreshToken),
    sessionId,
  ])
  const expiresAt = Math.floor(Date.now() / 1000) + TOKEN_LIFE_S
  const claims = { sub: user.id, email: user.email, aud: 'authenticated', role: 'authenticated', session_id: sessionId }
  return {
    access_token: signToken(jwtSecret, { ...claims, exp: expiresAt }),
    token_type: 'bearer',
    expires_in: TOKEN_LIFE_S,
    expires_at: expiresAt,
    refresh_token: refreshToken,
    user: publicUser(user),
  }
}

/** What the access token of a request says. */
export function bearerClaims(request: Request, { jwtSecret }: AuthContext) {
  const token = /^Bearer (.+)$/i.exec(request.headers.get('authorization') ?? '')?.[1]
  if (!token) throw new AuthRefusal(401, 'no_authorization', 'This endpoint requires a valid Bearer token')
  const claims = readTokenOrKey(jwtSecret, token)
  if (!claims) throw new AuthRefusal(403, 'bad_jwt', 'invalid JWT: unable to parse or verify signature')
  return claims
}

/** The user who asks, while the session lasts. */
export async function signedInUser(request: Request, context: AuthContext) {
  const { sub, session_id } = bearerClaims(request, context)
  const users = await context.db.query<AuthUser>(
    `select "user".* from auth.users as "user" join auth.sessions as session on session.user_id = "user".id
     where session.id = $1 and "user".id = $2`,
    [session_id, sub],
  )
  const [user] = users.rows
  if (!user) {
    throw new AuthRefusal(403, 'session_not_found', 'Session from session_id claim in JWT does not exist')
  }
  refuseBanned(user)
  return { user, sessionId: String(session_id) }
}

interface AccountChanges {
  email?: string
  /** The address is good without a mail to it. */
  confirmed?: boolean
  /** The new password's hash. */
  password?: string
  appMetadata?: Fields
  userMetadata?: Fields
  ban?: string
}

/** Changes what is given. A new password ends the user's other sessions and the links that are on their way. */
export async function changeAccount(
  tx: Transaction,
  userId: string,
  { email, confirmed = false, password, appMetadata = {}, userMetadata = {}, ban }: AccountChanges,
  ownSession?: string,
): Promise<AuthUser | undefined> {
  if (password) {
    await tx.query('delete from auth.sessions where user_id = $1 and id is distinct from $2', [userId, ownSession])
    await tx.query('delete from auth.one_time_tokens where user_id = $1', [userId])
  }
  const changed = await tx.query<AuthUser>(
    `update auth.users set
       email = coalesce($2, email),
       email_confirmed_at = coalesce(email_confirmed_at, case when $7 then now() end),
       encrypted_password = coalesce($3, encrypted_password),
       raw_app_meta_data = raw_app_meta_data || $4,
       raw_user_meta_data = raw_user_meta_data || $5,
       banned_until = case when $6::text is null then banned_until when $6 <> 'none' then now() + $6::interval end,
       updated_at = now()
     where id = $1 returning *`,
    [userId, email, password, appMetadata, userMetadata, ban, confirmed],
  )
  return changed.rows[0]
}
