/*
 * Sends plain HTTP requests to one running backend and checks what it refuses, with which status,
 * and that the data stays as it was. The tests share the backend, the headers of its signed-in
 * owner and a single customer, `kept`. Nothing is reset between them, so a test that adds rows has
 * to remove them. What the backend logs is collected throughout, and the last test expects none of
 * it.
 */
import { randomUUID } from 'node:crypto'
import { connect } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestBackend, testBackend } from './testing'
import { signToken } from './tokens'

/**
 * Known to the tests as well, so that they can sign tokens that are wrong in one point only.
 */
const secret = randomUUID()
let backend: TestBackend
let headers: Record<string, string>
const logged: string[] = []

beforeAll(async () => {
  backend = await testBackend({ secret, log: line => logged.push(line) })
  const owner = await backend.owner()
  const { data } = await owner.auth.getSession()
  headers = {
    ...{ apikey: backend.anonKey, authorization: `Bearer ${data.session?.access_token}` },
    'content-type': 'application/json',
  }
  // Gives the requests below a row that they could change or delete. Without it an unchanged table
  // would prove little.
  expect(await owner.from('customers').insert({ id: 'kept', name: 'Kept' })).toMatchObject({ error: null })
})
afterAll(() => backend.close())

/**
 * Asks the database directly instead of through the interface under test.
 */
const customers = async () => (await backend.db.query('select * from customers')).rows
/**
 * A depth of 2 gives `[[]]`.
 */
const nested = (depth: number) => '['.repeat(depth) + ']'.repeat(depth)

// Each row holds a label, the method, what follows `/rest/v1/` and perhaps a body. Some are
// refused while the SQL is being built, such as an unknown column, others by the database itself,
// such as the pattern that ends in a backslash.
test.each<[string, string, string, string?]>([
  ['a column that closes its quotes', 'GET', 'customers?id"=1 or "id=eq.1'],
  ['a column that is none', 'DELETE', 'customers?1=eq.1'],
  ["a hidden column of the database's own", 'GET', 'customers?select=id,xmin'],
  ['a query in the columns', 'GET', 'customers?select=id,(select 1)'],
  ['a statement in the columns', 'GET', 'customers?select=id from customers; drop table customers; --'],
  ['more columns than a query can have', 'GET', `customers?select=${'id,'.repeat(3000)}id`],
  ['a statement in the order', 'GET', 'customers?order=id;drop table customers'],
  ['an unknown direction', 'GET', 'customers?order=id.up'],
  ['an unknown operator', 'GET', 'customers?id=regexp.x'],
  ['an operator without a value', 'DELETE', 'customers?id=eq'],
  ['a state that is none', 'GET', 'customers?id=is.null or true'],
  ['brackets that never close', 'GET', 'customers?or=(id.eq.1,and(id.eq.2)'],
  ['conditions nested without end', 'GET', `customers?or=(${'or('.repeat(2000)}id.eq.1${')'.repeat(2000)})`],
  ['a range before the start', 'GET', 'customers?offset=-1'],
  ['a limit that is a query', 'GET', 'customers?limit=(select 1)'],
  ['a text that no database holds', 'GET', 'customers?id=eq.%00'],
  ['a pattern that ends in the middle', 'GET', 'customers?id=like.\\'],
  ['a table with more behind it', 'GET', 'customers;drop table customers'],
  ["the database's own tables", 'GET', 'pg_authid'],
  ['a table of another schema', 'GET', 'auth.users'],
  ['a path that climbs', 'GET', '..%2fauth%2fv1%2fadmin'],
  ["the database's own procedures", 'POST', 'rpc/pg_read_file', '{"filename": "secret"}'],
  ['an argument that closes its quotes', 'POST', 'rpc/log_client_error', '{"p_message\\" => 1); --": 1}'],
  [
    'an object where a text is due',
    'POST',
    'rpc/log_client_error',
    '{"p_message": {"a": 1}, "p_stack": "", "p_url": "", "p_context": ""}',
  ],
  ['a procedure called for several at once', 'POST', 'rpc/document_numbering_enabled', '[{}, {}]'],
  ['an object in a text column', 'POST', 'customers', '{"name": {"a": 1}}'],
  ['a column to fill that closes its quotes', 'POST', 'customers', '{"id\\") values (1); --": 1}'],
  ['a conflict with a statement', 'POST', 'customers?on_conflict=id) do nothing; drop table x; --', '{"id": "1"}'],
  ['no JSON', 'POST', 'customers', '{"id":'],
  ['JSON of another shape', 'POST', 'customers', '["id"]'],
  ['JSON nested without end', 'POST', 'customers', `{"id": "1", "name": ${nested(50_000)}}`],
  ['a change without a choice', 'PATCH', 'customers', '{"name": "x"}'],
  ['a change by several values', 'PATCH', 'customers?id=eq.kept', '[{"name": "x"}, {"name": "y"}]'],
  ['an unknown method', 'PUT', 'customers?id=eq.kept', '{"name": "x"}'],
])('%s is refused and changes nothing', async (_, method, path, body) => {
  const before = await customers()
  const response = await fetch(`${backend.url}/rest/v1/${path}`, { method, body, headers })
  // Even a refusal must be JSON with a message. Comparing it together with the status shows both
  // when a case fails.
  expect([response.status, await response.json()]).toEqual([
    expect.any(Number),
    expect.objectContaining({ message: expect.any(String) }),
  ])
  // 404 and 400 both give 4. A 5 would mean that the request was taken for a fault of the server.
  expect(Math.floor(response.status / 100)).toBe(4)
  expect(await customers()).toEqual(before)
})

// The key of the pages stays valid in these requests, so the token alone decides. `exp` counts
// seconds, hence the division, and the unsigned token ends in a dot with no signature after it.
test.each([
  ['forged', signToken('another secret', { role: 'service_role' })],
  ['expired', signToken(secret, { role: 'authenticated', exp: Math.floor(Date.now() / 1000) - 1 })],
  ['of no role', signToken(secret, { url: 'bucket/file' })],
  ['of a role that no client has', signToken(secret, { role: 'postgres' })],
  ['unsigned', `${btoa('{"alg":"none"}')}.${btoa('{"role":"service_role"}')}.`],
  ['no token at all', 'x'],
])('a token that is %s opens nothing', async (_, token) => {
  const response = await fetch(`${backend.url}/rest/v1/customers`, {
    headers: { ...headers, authorization: `Bearer ${token}` },
  })
  expect(response.status).toBe(401)
})

test('tables open only for whoever brings the key of the pages, signed in or not', async () => {
  // Called without an argument it leaves the header out altogether. The token is good in all three
  // calls, so the difference comes from the key.
  const status = async (apikey?: string) => {
    const { authorization } = headers
    const response = await fetch(`${backend.url}/rest/v1/customers`, {
      headers: { authorization, ...(apikey && { apikey }) },
    })
    return response.status
  }
  expect([await status(), await status('sb_publishable_other'), await status(backend.anonKey)]).toEqual([401, 401, 200])
})

test('many rows come packed, for whoever unpacks them', async () => {
  const url = `${backend.url}/rest/v1/customers`
  // Fifty rows with the same long name are worth packing.
  const rows = Array.from({ length: 50 }, (_, row) => ({ id: `packed-${row}`, name: 'شركة النور للتجارة' }))
  const json = { ...headers, 'content-type': 'application/json' }
  await fetch(url, { method: 'POST', headers: json, body: JSON.stringify(rows) })
  const read = async (accepted: string) => {
    // The `*` stands for any ending, so this finds the fifty rows and not `kept`. fetch unpacks
    // the body itself but leaves the header to be read.
    const response = await fetch(`${url}?id=like.packed-*`, { headers: { ...headers, 'accept-encoding': accepted } })
    return [response.headers.get('content-encoding'), (await response.json()).length]
  }
  expect([await read('gzip'), await read('identity')]).toEqual([
    ['gzip', 50],
    [null, 50],
  ])
  // The next test expects `kept` to be the only customer.
  await fetch(`${url}?id=like.packed-*`, { method: 'DELETE', headers })
})

test('a request that is cut off leaves nothing behind and holds up nobody', async () => {
  // The JSON is complete, but the announced length is one byte more. A backend that took the
  // broken request for a finished one would store this row.
  const body = JSON.stringify([{ id: 'cut', name: 'Cut' }])
  const socket = connect(Number(new URL(backend.url).port), '127.0.0.1')
  socket.write(
    `POST /rest/v1/customers HTTP/1.1\r\nhost: x\r\napikey: ${headers.apikey}\r\nauthorization: ${headers.authorization}\r\n` +
      `content-length: ${body.length + 1}\r\n\r\n${body}`,
  )
  // Gives the bytes time to arrive before the connection is cut.
  await new Promise(resolve => setTimeout(resolve, 50))
  socket.destroy()
  const response = await fetch(`${backend.url}/rest/v1/customers?select=id`, { headers })
  // An answer at all shows that the next caller isn't kept waiting, and its content that `cut` was
  // not stored.
  expect(await response.json()).toEqual([{ id: 'kept' }])
})

test('a request that is too large is told so, and its connection not reset', async () => {
  const body = Buffer.alloc(60 * 1024 * 1024)
  // Uses a bare socket to control when the answer is read. A connection reset during the upload
  // rejects the promise and fails the test.
  const answer = await new Promise((resolve, reject) => {
    const socket = connect(Number(new URL(backend.url).port), '127.0.0.1').on('error', reject)
    socket.write(`POST /rest/v1/customers HTTP/1.1\r\nhost: x\r\ncontent-length: ${body.length}\r\n\r\n`)
    // Browsers listen once they have sent everything.
    socket.write(body, error => {
      // Starts to listen only after the whole body is written. An answer that came earlier waits
      // in the socket until then. The first line of it is the status.
      if (error) reject(error)
      else socket.once('data', data => resolve(data.toString().split('\r\n')[0]))
    })
  })
  expect(answer).toBe('HTTP/1.1 413 Payload Too Large')
})

test('a stranger sends the database little, and whoever is signed in much', async () => {
  // Two megabytes, too much for a stranger but not for a signed-in user.
  const body = JSON.stringify({ p_token: 'x'.repeat(2 * 1024 * 1024), p_punches: [] })
  const send = async (path: string, authorization: string) =>
    (await fetch(`${backend.url}${path}`, { method: 'POST', body, headers: { authorization } })).status
  for (const path of ['/rest/v1/rpc/att_ingest', '/auth/v1/signup']) {
    // The two strangers are one with the public key as token and one with an empty header. The
    // path is compared along with them so that a failure names it.
    expect([path, await send(path, `Bearer ${backend.anonKey}`), await send(path, '')]).toEqual([path, 413, 413])
  }
  // Only the size is tested here, so any other status will do.
  expect(await send('/rest/v1/rpc/att_ingest', headers.authorization)).not.toBe(413)
})

// Has to stay last, since it judges the log of all tests before it.
test('nothing of this was a fault of the backend', () => {
  expect(logged).toEqual([])
})
