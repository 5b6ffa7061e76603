import { randomUUID } from 'node:crypto'
import { asCaller, type Caller, type Database, type Transaction } from '../backend/database'

/** A user of the tests, and what the database answers to them. */
export interface User {
  id: string
  caller: Caller
  /** Runs one request as this user; what it wrote stays. */
  run<T>(work: (tx: Transaction) => Promise<T>): Promise<T>
  query<Row = Record<string, unknown>>(sql: string, values?: unknown[]): Promise<Row[]>
}

const userOf = (db: Database, caller: Caller, id: string): User => ({
  id,
  caller,
  run: work => asCaller(db, caller, work),
  query: async <Row>(sql: string, values?: unknown[]) =>
    (await asCaller(db, caller, tx => tx.query<Row>(sql, values))).rows,
})

export const visitor = (db: Database): User => userOf(db, { role: 'anon', claims: {} }, '')

/** All that visitors may call, and why. */
export const OPEN_TO_VISITORS = {
  att_ingest: 'terminals send what was pressed on them, by a key of their own',
  device_redeem_code: 'nobody is signed in on a phone, which is bound by the code that it sends',
  log_client_error: 'pages fail before anybody signs in, too',
  platform_contacts: 'the sign-in page says who runs the service',
  public_ads: 'the sign-in page shows what the operator advertises',
  public_offer: 'the sign-in page shows what the operator offers',
}

/** What procedures write that the user calls: more than the user could. */
export const serverOf = (db: Database, { caller, id }: User): User =>
  userOf(db, { ...caller, role: 'service_role' }, id)

/** Somebody who just signed up, and so the owner of a company. */
export async function newOwner(db: Database, metadata: Record<string, unknown> = {}): Promise<User> {
  const id = randomUUID()
  const email = `${id}@company.test`
  await db.query('insert into auth.users (id, email, raw_user_meta_data) values ($1, $2, $3)', [id, email, metadata])
  const session_id = randomUUID()
  await db.query('insert into auth.sessions (id, user_id) values ($1, $2)', [session_id, id])
  return userOf(db, { role: 'authenticated', claims: { sub: id, email, session_id } }, id)
}

/** Somebody who operates the service. */
export async function newOperator(db: Database, role: 'primary' | 'recovery' = 'primary'): Promise<User> {
  const operator = await newOwner(db)
  await db.query('insert into public.platform_owners (user_id, role) values ($1, $2)', [operator.id, role])
  return operator
}

/** An employee's own sign-in to somebody's company. */
export async function newStaff(
  db: Database,
  owner: User,
  login: { permissions?: Record<string, unknown>; is_admin?: boolean; active?: boolean; staff_id?: string } = {},
): Promise<User> {
  const staff = await newOwner(db)
  await db.query(
    `insert into public.staff_logins (user_id, company_id, staff_id, is_admin, permissions, active)
     values ($1, $2, $3, $4, $5, $6)`,
    [
      staff.id,
      owner.id,
      login.staff_id ?? null,
      login.is_admin ?? false,
      { ver: 2, ...login.permissions },
      login.active ?? true,
    ],
  )
  return staff
}
