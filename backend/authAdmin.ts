/*
 * Lets the holder of the service key list, read, create, change and delete accounts. Each route is
 * wrapped in a check of the caller's role that runs before the body is read or the database is
 * asked. Creating and changing first hash the password, then look for a taken address and write in
 * one transaction, so a refusal halfway leaves nothing behind. The id comes from the path and is
 * undefined when the path has none.
 */
import { hashPassword } from './authPasswords'
import {
  AuthRefusal,
  type AuthRoute,
  emailField,
  type Fields,
  newPasswordField,
  readFields,
  recordField,
  textField,
} from './authRequests'
import { type AuthUser, bearerClaims, changeAccount, publicUser } from './authSessions'
import type { PGlite, Transaction } from './database'

/** What edge functions do with other people's accounts, by the service key. */
export const ADMIN_ROUTES: Record<string, AuthRoute> = {
  'GET admin/users': forServiceKey(async (request, { db }, id) => {
    if (id) {
      const found = await db.query<AuthUser>('select * from auth.users where id = $1', [id])
      if (!found.rows[0]) throw new AuthRefusal(404, 'user_not_found', 'User not found')
      return Response.json(publicUser(found.rows[0]))
    }
    return listAccounts(request, db)
  }),

  'POST admin/users': forServiceKey(async (request, { db }) => {
    const fields = await readFields(request)
    const email = emailField(fields)
    // Without a password the account holds no hash, and `passwordMatches` then answers false to
    // whatever is tried. Hashing is slow on purpose, so it is done before the transaction opens.
    const password = await newHash(fields)
    // A malformed metadata or ban field is noticed only inside, after the insert; the error rolls
    // the new account back.
    const user = await db.transaction(async tx => {
      await refuseTakenEmail(tx, email)
      const created = await tx.query<AuthUser>(
        `insert into auth.users (email, encrypted_password, raw_app_meta_data, raw_user_meta_data)
         values ($1, $2, '{"provider": "email", "providers": ["email"]}', $3) returning id`,
        [email, password, recordField(fields, 'user_metadata')],
      )
      // In a step of its own, as on the hosted service: triggers see the account before they see this.
      return changeAccount(tx, created.rows[0].id, {
        confirmed: fields.email_confirm === true,
        appMetadata: recordField(fields, 'app_metadata'),
        ban: banField(fields),
      })
    })
    return Response.json(publicUser(user!))
  }),

  'PUT admin/users': forServiceKey(async (request, { db }, id) => {
    const fields = await readFields(request)
    const email = fields.email === undefined ? undefined : emailField(fields)
    const password = await newHash(fields)
    const user = await db.transaction(async tx => {
      // The account's own id is left out of the search, so sending its present address again is no
      // conflict.
      if (email) await refuseTakenEmail(tx, email, id)
      // Only a literal `true` confirms; the text "true" counts as not given. Leaving it out does
      // not undo an earlier confirmation.
      return changeAccount(tx, id, {
        email,
        confirmed: fields.email_confirm === true,
        password,
        appMetadata: recordField(fields, 'app_metadata'),
        userMetadata: recordField(fields, 'user_metadata'),
        ban: banField(fields),
      })
    })
    if (!user) throw new AuthRefusal(404, 'user_not_found', 'User not found')
    return Response.json(publicUser(user))
  }),

  'DELETE admin/users': forServiceKey(async (_, { db }, id) => {
    // `returning id` shows whether there was an account to delete; without it an unknown id would
    // look like a success.
    const deleted = await db.query('delete from auth.users where id = $1 returning id', [id])
    if (!deleted.rows.length) throw new AuthRefusal(404, 'user_not_found', 'User not found')
    return Response.json({})
  }),
}

/**
 * A function declaration, since the table above calls it while the module is still loading. An
 * arrow function in a `const` down here would not exist yet.
 */
function forServiceKey(route: AuthRoute): AuthRoute {
  return async (request, context, id) => {
    if (bearerClaims(request, context).role !== 'service_role') {
      throw new AuthRefusal(403, 'not_admin', 'User not allowed')
    }
    return route(request, context, id)
  }
}

const newHash = async (fields: Fields) =>
  fields.password === undefined ? undefined : hashPassword(newPasswordField(fields))

/** One page of all accounts, the newest first. How many there are stands in the headers, as does the last page. */
async function listAccounts(request: Request, db: PGlite): Promise<Response> {
  const url = new URL(request.url)
  // Missing, zero and unreadable numbers fall back to the default, negative ones become 1:
  // `page=abc` gives 1, `per_page=0` gives 50, `per_page=-3` gives 1.
  const asked = (name: string, otherwise: number) => Math.max(1, Number(url.searchParams.get(name)) || otherwise)
  const page = asked('page', 1)
  const size = Math.min(asked('per_page', 50), 1000)
  // The id settles the order of accounts made at the same moment; without it, one could appear on
  // two pages or on none. Page 3 with 2 per page skips 4 accounts.
  const users = await db.query<AuthUser>('select * from auth.users order by created_at desc, id limit $1 offset $2', [
    size,
    (page - 1) * size,
  ])
  const { total } = (await db.query<{ total: number }>('select count(*)::int as total from auth.users')).rows[0]
  // Five accounts with 2 per page make 3 pages; an empty table still has a page 1.
  const last = Math.max(1, Math.ceil(total / size))
  const link = (to: number, rel: string) => `<${url.pathname}?page=${to}&per_page=${size}>; rel="${rel}"`
  // The `next` link is missing from the last page on, which tells a client that walks the pages to
  // stop.
  return Response.json(
    { users: users.rows.map(publicUser), aud: 'authenticated' },
    {
      headers: {
        'x-total-count': String(total),
        link: [...(page < last ? [link(page + 1, 'next')] : []), link(last, 'last')].join(', '),
      },
    },
  )
}

/** How long an account is shut, in hours ("24h"), or "none" to open it again. */
function banField(fields: Fields): string | undefined {
  const duration = textField(fields, 'ban_duration')
  // Takes `none` and whole hours of up to seven digits; `1.5h`, `-1h` and `2d` are refused. An
  // empty text passes and counts as not given.
  if (duration && !/^(none|\d{1,7}h)$/.test(duration)) {
    throw new AuthRefusal(400, 'validation_failed', 'invalid format for ban duration')
  }
  return duration || undefined
}

async function refuseTakenEmail(tx: Transaction, email: string, ownId?: string): Promise<void> {
  // `is distinct from` also works without an own id: each id differs from null, so every account
  // with the address counts. With `<>` the comparison would give null and no taken address would
  // be found.
  const taken = await tx.query('select 1 from auth.users where email = $1 and id is distinct from $2', [email, ownId])
  if (taken.rows.length) {
    throw new AuthRefusal(422, 'email_exists', 'A user with this email address has already been registered')
  }
}
