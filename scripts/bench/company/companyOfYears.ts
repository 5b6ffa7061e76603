import { readFile } from 'node:fs/promises'
import { hashPassword } from '../../../backend/authPasswords'
import { cached } from '../../../backend/cache'
import { asCaller, type Caller, openDatabase, type PGlite } from '../../../backend/database'
import { migratedCopy } from '../../../backend/testing'
import { tidy } from '../../../backend/upkeep'
import { resetClock, setClock } from './clock'
import { copyToEarlierYears } from './earlierYears'
import { CUSTOMERS, ITEMS, registers, workForDays } from './lastQuarter'

export const login = { email: 'owner@company.test', password: 'correct horse' }
/** Not a random id, which the years before would have another of. */
export const COMPANY = '10000000-0000-0000-0000-000000000000'

export const OWNER: Caller = { role: 'authenticated', claims: { sub: COMPANY, email: login.email } }

const SOURCES = ['supabase/migrations', 'backend/platform.sql', 'scripts/bench/company', 'package-lock.json']

const WHOLE = { days: 91, items: ITEMS, customers: CUSTOMERS }
/** Enough for tests to tell a whole table from some of its rows. */
export const SHORT = { days: 2, items: 5000, customers: 5000 }

/**
 * The data folder of a company that has worked for ten years, 55 invoices a day. Its last quarter is written by its own
 * procedures, the others are copies of that.
 */
export function companyOfYears(size = WHOLE): Promise<string> {
  const { days } = size
  return cached(`company-of-${days}-days`, SOURCES, async dataDir => {
    setClock(3700)
    const empty = await openDatabase({ dataDir, copy: await readFile(await migratedCopy()) })
    await empty.exec("alter system set max_wal_size = '64MB'") // else a gigabyte of old log is copied along
    await empty.close()
    const db = await openDatabase({ dataDir })
    await db.exec('set synchronous_commit = off')
    await found(db)
    await asCaller(db, OWNER, tx => tx.exec(registers(size)))
    await db.exec('vacuum (analyze)')
    // Without its counts the database takes longer for each document than for the one before.
    await workForDays(db, OWNER, days, () => tidy(db))
    resetClock()
    await copyToEarlierYears(db, new Date(Date.now() - (days + 1) * 24 * 60 * 60_000).toISOString())
    await db.exec('select app.count_audit_days()') // which a job does every night
    await db.exec('vacuum (analyze)')
    await db.exec('checkpoint')
    await db.close()
  })
}

async function found(db: PGlite): Promise<void> {
  await db.query(
    `insert into auth.users (id, email, encrypted_password, email_confirmed_at, raw_app_meta_data)
     values ($1, $2, $3, now(), '{"provider": "email", "providers": ["email"]}')`,
    [COMPANY, login.email, await hashPassword(login.password)],
  )
  // Its documents have numbers in the 390,000s, so that those of the quarters before end there.
  await db.query(
    `insert into voucher_counters (tenant_id, kind, last)
     select distinct $1::uuid, replace(kind, 'YYYY', to_char(year, 'YYYY')), 389999
     from pg_trigger cross join lateral split_part(encode(tgargs, 'escape'), '\\000', 1) as kind
     cross join generate_series(now(), now() + interval '11 years', interval '1 year') as year
     where tgfoid in ('app.give_number()'::regprocedure, 'app.give_reference()'::regprocedure)`,
    [COMPANY],
  )
}
