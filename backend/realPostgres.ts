import { randomUUID } from 'node:crypto'
import postgres, { type Sql, type TransactionSql } from 'postgres'
import { inject } from 'vitest'
import type { Database, Transaction } from './database'

/**
 * A migrated database of its own on a real server, for what happens between callers at the same moment: the embedded one
 * has a single connection. In CI the hosted service's own tool made it. Its tests are named `*.races.test.ts`.
 */
export async function realPostgres(connections = 16): Promise<Database & { close(): Promise<void> }> {
  const name = `test_${randomUUID().replaceAll('-', '')}`
  const connect = (database: string, max: number) =>
    postgres({ host: '127.0.0.1', port: inject('postgresPort'), user: 'postgres', database, max, onnotice: false })
  const server = connect('template1', 1)
  await server.unsafe(`create database ${name} template postgres`)
  await server.end()

  const sql = connect(name, connections)
  return {
    ...queriesOf(sql),
    transaction: async work => (await sql.begin(tx => work(queriesOf(tx)))) as Awaited<ReturnType<typeof work>>,
    close: () => sql.end({ timeout: 1 }),
  }
}

const queriesOf = (sql: Sql | TransactionSql): Transaction => ({
  query: async <Row>(text: string, values: unknown[] = []) => ({
    rows: await sql.unsafe<Row[]>(text, values as never[]),
  }),
  exec: text => sql.unsafe(text),
})
