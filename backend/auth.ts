/*
 * Answers the sign-in requests under `/auth/v1/`. A request is matched to a route by its method
 * and path; the route checks the fields, then reads or changes accounts and sessions in the
 * database. Whatever a route refuses it throws as an `AuthRefusal`, which is turned into a
 * response in one place, while unexpected errors go on to the caller. Tokens are handed out only
 * after a right password, a valid refresh token, or a sign-up that needs no confirmation; mailed
 * links and the admin routes are handled by other modules.
 */
import { randomUUID } from 'node:crypto'
import { ADMIN_ROUTES } from './authAdmin'
import { countAttempt } from './authAttempts'
import { mailLink, openLink } from './authLinks'
import { hashPassword, passwordMatches } from './authPasswords'
import {
  type AuthContext,
  AuthRefusal,
  type AuthRoute,
  emailField,
  newPasswordField,
  readFields,
  recordField,
  textField,
} from './authRequests'
import { type AuthUser, changeAccount, publicUser, refreshSession, signedInUser, startSession } from './authSessions'

/**
 * Keys are the method, a space and the name that the path pattern yields, such as `POST token`.
 * The admin routes are spread in last, so an equal key there would win.
 */
const ROUTES: Record<string, AuthRoute> = {
  'POST signup': signUp,
  'POST token': signIn,
  'GET user': async (request, context) => Response.json(publicUser((await signedInUser(request, context)).user)),
  'PUT user': changeUser,
  'POST logout': signOut,
  'POST recover': sendRecovery,
  'POST resend': resendConfirmation,
  'GET verify': openLink,
  ...ADMIN_ROUTES,
}

/** The part of the hosted service's sign-in that the pages and the edge functions use. A captcha token counts as solved. */
export async function handleAuth(request: Request, context: AuthContext): Promise<Response> {
  const { pathname } = new URL(request.url)
  // `/auth/v1/user` gives the name `user` and no id; `/auth/v1/admin/users/` followed by a UUID
  // gives `admin/users` and that id. Any other shape leaves the name undefined, which matches no
  // route and ends in a 404.
  const [, name, id] = /^\/auth\/v1\/(\w+|admin\/users)(?:\/(\w{8}(?:-\w{4}){3}-\w{12}))?$/.exec(pathname) ?? []
  const route = ROUTES[`${request.method} ${name}`]
  try {
    if (!route) throw new AuthRefusal(404, 'not_found', 'Not found')
    // The `await` is needed: without it a rejected route would leave this block before the catch
    // could turn it into a response.
    return await route(request, context, id)
  } catch (error) {
    if (error instanceof AuthRefusal) return error.toResponse()
    // Texts that no database holds, such as one with a null character.
    if (error instanceof Error && 'code' in error && /^22/.test(String(error.code))) {
      // Class 22 of the SQL error codes stands for data that the database cannot take. The request
      // is at fault, so it gets a 400 instead of failing as a server error.
      return new AuthRefusal(400, 'validation_failed', error.message).toResponse()
    }
    throw error
  }
}

async function signUp(request: Request, context: AuthContext): Promise<Response> {
  const fields = await readFields(request)
  const email = emailField(fields)
  const metadata = recordField(fields, 'data')
  // Hashing comes before the insert, so a password that is too short is refused before anything is
  // written, and a known address costs the same hashing as a new one.
  const hash = await hashPassword(newPasswordField(fields))

  const created = await context.db.query<AuthUser>(
    `insert into auth.users (email, encrypted_password, email_confirmed_at, raw_app_meta_data, raw_user_meta_data)
     values ($1, $2, case when $3 then now() end, '{"provider": "email", "providers": ["email"]}', $4)
     on conflict (email) do nothing returning *`,
    [email, hash, !context.confirmEmail, metadata],
  )
  // No row means that the address is taken: `on conflict do nothing` returns only what it has
  // inserted.
  const [user] = created.rows
  if (user && context.confirmEmail) await mailLink(request, context, user, 'signup')
  if (user && !context.confirmEmail) return Response.json(await startSession(context, user.id))
  if (user) return Response.json(publicUser(user))

  if (!context.confirmEmail) throw new AuthRefusal(422, 'user_already_exists', 'User already registered')
  const known = await userByEmail(context, email)
  // Whoever signs up again before confirming gets a new link, but the password and metadata of the
  // first sign-up stay.
  if (known && !known.email_confirmed_at) await mailLink(request, context, known, 'signup')
  // Looks like a new account, so that nobody learns who has one.
  return Response.json({
    id: randomUUID(),
    aud: 'authenticated',
    email,
    user_metadata: metadata,
    created_at: new Date(),
  })
}

async function signIn(request: Request, context: AuthContext): Promise<Response> {
  const fields = await readFields(request)
  const grant = new URL(request.url).searchParams.get('grant_type')
  if (grant === 'refresh_token') {
    return Response.json(await refreshSession(context, textField(fields, 'refresh_token')))
  }
  if (grant !== 'password') throw new AuthRefusal(400, 'validation_failed', 'unsupported_grant_type')

  const email = emailField(fields)
  // Counted before the account is looked up, so unknown addresses are limited too. Past the limit
  // this throws, and even the right password is no longer checked.
  const forgive = await countAttempt(context.db, email)
  const user = await userByEmail(context, email)
  // The password is checked even when there is no account, so the order of the two conditions
  // matters: asking for `user` first would answer faster for unknown addresses.
  if (!(await passwordMatches(textField(fields, 'password'), user?.encrypted_password)) || !user) {
    throw new AuthRefusal(400, 'invalid_credentials', 'Invalid login credentials')
  }
  // The right password clears the count, even if the missing confirmation refuses the sign-in
  // next. Only someone who knows the password gets to hear of that.
  forgive()
  if (!user.email_confirmed_at) throw new AuthRefusal(400, 'email_not_confirmed', 'Email not confirmed')
  return Response.json(await startSession(context, user.id))
}

async function changeUser(request: Request, context: AuthContext): Promise<Response> {
  const fields = await readFields(request)
  const { user, sessionId } = await signedInUser(request, context)
  if (fields.email !== undefined) {
    throw new AuthRefusal(400, 'validation_failed', 'The e-mail address cannot be changed here')
  }
  let password: string | undefined
  if (fields.password !== undefined) {
    // Compared before the length is checked, so sending the current password is reported as the
    // same one, whatever its length.
    if (await passwordMatches(textField(fields, 'password'), user.encrypted_password)) {
      throw new AuthRefusal(422, 'same_password', 'New password should be different from the old password.')
    }
    password = await hashPassword(newPasswordField(fields))
  }
  const changes = { password, userMetadata: recordField(fields, 'data') }
  // The session id goes along so that a new password ends the other sessions and spares the one
  // that asked.
  const changed = await context.db.transaction(tx => changeAccount(tx, user.id, changes, sessionId))
  return Response.json(publicUser(changed ?? user))
}

/** Ends this device's session, those of the other devices, or all of them. */
async function signOut(request: Request, context: AuthContext): Promise<Response> {
  const { user, sessionId } = await signedInUser(request, context)
  // Without a scope, all sessions of the account end.
  const scope = new URL(request.url).searchParams.get('scope') ?? 'global'
  // An unknown scope matches no branch, so the `case` gives null, nothing is deleted and the
  // answer is still 204.
  await context.db.query(
    `delete from auth.sessions where user_id = $1
     and case $2::text when 'global' then true when 'local' then id = $3 when 'others' then id <> $3 end`,
    [user.id, scope, sessionId],
  )
  return new Response(null, { status: 204 })
}

/** Answers alike whether the address has an account or not. */
async function sendRecovery(request: Request, context: AuthContext): Promise<Response> {
  const user = await userByEmail(context, emailField(await readFields(request)))
  if (user) await mailLink(request, context, user, 'recovery')
  return Response.json({})
}

async function resendConfirmation(request: Request, context: AuthContext): Promise<Response> {
  const fields = await readFields(request)
  if (fields.type !== 'signup') throw new AuthRefusal(400, 'validation_failed', 'Only the sign-up link is mailed again')
  const user = await userByEmail(context, emailField(fields))
  // Unknown and already confirmed addresses get no mail, only the same empty answer.
  if (user && !user.email_confirmed_at) await mailLink(request, context, user, 'signup')
  return Response.json({})
}

/**
 * Compares exactly, so callers must pass an address from `emailField`, trimmed and in lower case.
 * The sign-up's `on conflict (email)` needs a unique index, hence one row at most.
 */
async function userByEmail({ db }: AuthContext, email: string): Promise<AuthUser | undefined> {
  return (await db.query<AuthUser>('select * from auth.users where email = $1', [email])).rows[0]
}
