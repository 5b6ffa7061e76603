import { createDecipheriv, createECDH, createHash, createPublicKey, randomUUID, verify } from 'node:crypto'
import { mkdtemp, rm, symlink, writeFile } from 'node:fs/promises'
import { createServer, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { inspect } from 'node:util'
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type TestBackend, testBackend } from '../../../backend/testing'

const VAULT_SECRET = 'a secret that nobody guesses, of 40 signs'
const OTP = '482913'

let backend: TestBackend
let operator: SupabaseClient
let owner: SupabaseClient
let company: string
let functionsDir: string
const told: string[] = []

/** Plays the authority: each test says what it answers. */
let authority: Server
let answer: (response: ServerResponse) => unknown
const asked: { path?: string; otp: unknown; version: unknown; csr: string }[] = []
const certify = (token: string) => (response: ServerResponse) =>
  response.end(
    JSON.stringify({
      requestID: 1234567890123,
      dispositionMessage: 'ISSUED',
      binarySecurityToken: token,
      secret: `secret of ${token}`,
    }),
  )

const settings = (values: Record<string, string>) =>
  writeFile(
    join(functionsDir, '.env'),
    Object.entries(values).map(([name, value]) => `${name}="${value}"\n`),
  )
const addressOf = () => `http://127.0.0.1:${(authority.address() as AddressInfo).port}`

beforeAll(async () => {
  for (const level of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...said) => told.push(inspect(said, { depth: 9 })))
  }
  authority = createServer(async (request, response) => {
    let body = ''
    for await (const part of request) body += part
    const { otp, 'accept-version': version } = request.headers
    asked.push({ path: request.url, otp, version, csr: JSON.parse(body).csr })
    await answer(response)
  }).listen(0, '127.0.0.1')
  functionsDir = await mkdtemp(join(tmpdir(), 'functions-'))
  const name = 'zatca-onboarding-handler'
  await symlink(join(import.meta.dirname, '..', '..', 'functions', name), join(functionsDir, name))
  backend = await testBackend({ functionsDir, log: line => told.push(line) })
  operator = await backend.owner()
  const { user } = (await operator.auth.getUser()).data
  await backend.db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [user!.id])
})
beforeEach(async () => {
  asked.length = 0
  answer = certify('first')
  await settings({ ZATCA_KEY_SECRET: VAULT_SECRET, ZATCA_SANDBOX_URL: `${addressOf()}/developer-portal/` })
  owner = await backend.owner()
  const { rows } = await backend.db.query<{ id: string }>('select id from tenant_companies where tenant_id = $1', [
    (await owner.auth.getUser()).data.user!.id,
  ])
  company = rows[0].id
})
afterAll(async () => {
  authority.close()
  await backend.close()
  await rm(functionsDir, { recursive: true })
})

const applicant = {
  organization_id: 'شركة نجد للتجارة المحدودة',
  common_name: 'أسواق نجد',
  vat_number: '310122393500003',
  invoice_type: '1100',
  registered_address: 'RRRD2929، الرياض',
  business_category: 'Retail',
  environment: 'sandbox',
}

/** What the function answers, or the code of its refusal. */
async function call(step: string, body: Record<string, unknown>, by = operator) {
  const { data, error } = await by.functions.invoke(`zatca-onboarding-handler/${step}`, { body })
  return error ? (await error.context.json()).error : data
}
const generate = (changes = {}, by = operator) =>
  call('generate-csr', { tenant_id: company, ...applicant, ...changes }, by)
const activate = (changes = {}, by = operator) =>
  call('activate-compliance', { tenant_id: company, otp: OTP, ...changes }, by)
const status = async () =>
  (await operator.from('tenant_companies').select('zatca_status').eq('id', company).single()).data?.zatca_status

/** The company's sealed texts, opened as only who holds the secret can. */
async function opened() {
  const { rows } = await backend.db.query<Record<'request_id' | 'private_key_encrypted' | 'csid_encrypted', string>>(
    'select * from app.zatca_keys where company_id = $1',
    [company],
  )
  const open = (sealed: string | null, place: string) => {
    if (sealed === null) return null
    const bytes = Buffer.from(sealed, 'base64')
    const key = createHash('sha256').update(VAULT_SECRET).digest()
    const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, 12))
    decipher.setAAD(Buffer.from(`${rows[0].request_id} ${place}`)).setAuthTag(bytes.subarray(-16))
    return decipher.update(bytes.subarray(12, -16), undefined, 'utf8') + decipher.final('utf8')
  }
  return {
    privateKey: open(rows[0].private_key_encrypted, 'key')!,
    credential: open(rows[0].csid_encrypted, 'credential'),
  }
}

/** A value of ASN.1: its bytes as they stand, and what it holds. */
interface Der {
  tag: number
  whole: Buffer
  content: Buffer
  parts: Der[]
}
function read(bytes: Buffer): Der[] {
  if (bytes.length === 0) return []
  const sizeBytes = bytes[1] < 0x80 ? 0 : bytes[1] & 0x7f
  const start = 2 + sizeBytes
  const end = start + (sizeBytes ? bytes.readUIntBE(2, sizeBytes) : bytes[1])
  if (end > bytes.length) throw new Error('It ends too early')
  const content = bytes.subarray(start, end)
  const parts = bytes[0] & 0x20 ? read(content) : []
  return [{ tag: bytes[0], whole: bytes.subarray(0, end), content, parts }, ...read(bytes.subarray(end))]
}
const namesIn = (name: Der) =>
  name.parts.map(({ parts: [{ parts }] }) => [parts[0].content.toString('hex'), parts[1].content.toString()])

test('the request says who the company is, and is signed by the key that it asks a certificate for', async () => {
  const { csr_base64, ...nothing } = await generate()
  expect(nothing).toEqual({})
  const pem = Buffer.from(csr_base64, 'base64').toString()
  expect(pem).toMatch(/^-----BEGIN CERTIFICATE REQUEST-----\n([\w+/=]{1,64}\n)+-----END CERTIFICATE REQUEST-----\n$/)
  const [request] = read(Buffer.from(pem.replace(/-----.*-----/g, ''), 'base64'))
  const [information, algorithm, signature] = request.parts
  expect(algorithm.parts[0].content.toString('hex')).toBe('2a8648ce3d040302') // ECDSA with SHA-256
  const [version, subject, publicKey, attributes] = information.parts
  expect(version.content).toEqual(Buffer.of(0))

  const key = createPublicKey({ key: publicKey.whole, format: 'der', type: 'spki' })
  expect(key.asymmetricKeyDetails?.namedCurve).toBe('secp256k1')
  expect(verify('sha256', information.whole, key, signature.content.subarray(1))).toBe(true)

  expect(namesIn(subject)).toEqual([
    ['550406', 'SA'],
    ['55040a', applicant.organization_id],
    ['55040b', applicant.common_name],
    ['550403', applicant.common_name],
  ])
  const [template, alternativeName] = attributes.parts[0].parts[1].parts[0].parts
  expect(template.parts[0].content.toString('hex')).toBe('2b0601040182371402')
  expect(read(template.parts[1].content)[0].content.toString()).toBe('TSTZATCA-Code-Signing')
  expect(alternativeName.parts[0].content.toString('hex')).toBe('551d11')
  expect(namesIn(read(alternativeName.parts[1].content)[0].parts[0].parts[0])).toEqual([
    ['550404', expect.stringMatching(/^1-[^|]+\|2-[^|]+\|3-[0-9a-f-]{36}$/)],
    ['0992268993f22c640101', applicant.vat_number],
    ['55040c', applicant.invoice_type],
    ['55041a', applicant.registered_address],
    ['55040f', applicant.business_category],
  ])

  const kept = createECDH('secp256k1')
  kept.setPrivateKey((await opened()).privateKey, 'base64')
  expect(kept.getPublicKey()).toEqual(publicKey.parts[1].content.subarray(1))
  expect(await status()).toBe('in_progress')
})

test('the authority certifies the stored request, and nothing secret can be read anywhere', async () => {
  const { csr_base64 } = await generate()
  expect(await activate()).toEqual({})
  expect(asked).toEqual([{ path: '/developer-portal/compliance', otp: OTP, version: 'V2', csr: csr_base64 }])
  expect(await status()).toBe('csid_active')
  const { privateKey, credential } = await opened()
  expect(JSON.parse(credential!)).toEqual({
    requestID: '1234567890123',
    binarySecurityToken: 'first',
    secret: 'secret of first',
  })

  const { rows } = await backend.db.query<{ name: string }>(
    `select oid::regclass::text as name from pg_class
     where relkind = 'r' and relnamespace::regnamespace::text in ('public', 'app', 'auth', 'storage')`,
  )
  for (const secret of [privateKey, Buffer.from(privateKey, 'base64').toString('hex'), 'secret of first', OTP]) {
    expect(told.join('\n')).not.toContain(secret)
    for (const { name } of rows) {
      const found = await backend.db.query(`select from ${name} as stored where strpos(stored::text, $1) > 0`, [secret])
      expect([name, found.rows.length]).toEqual([name, 0])
    }
  }
  for (const by of [operator, owner]) {
    expect((await by.from('zatca_keys').select()).error).not.toBeNull()
    expect((await by.rpc('zatca_request_of', { p_company: company })).error).not.toBeNull()
  }
})

test('a refusal says why, without the code that was sent; the company stays as it was', async () => {
  await generate()
  answer = response =>
    response.writeHead(400).end(JSON.stringify({ errors: [{ code: 'Invalid-OTP', message: `OTP ${OTP} is invalid` }] }))
  const { error } = await operator.functions.invoke('zatca-onboarding-handler/activate-compliance', {
    body: { tenant_id: company, otp: OTP },
  })
  expect(await error.context.json()).toEqual({ error: 'authority_refused', message: 'OTP ****** is invalid' })
  expect(await status()).toBe('in_progress')
})

test('an authority that is silent, broken or unknown activates nobody', async () => {
  expect(await activate()).toBe('no_csr_on_file')
  await generate()
  await settings({ ZATCA_KEY_SECRET: VAULT_SECRET, ZATCA_SANDBOX_URL: addressOf(), ZATCA_TIME_LIMIT_MS: '50' })
  answer = () => {}
  expect(await activate()).toBe('authority_unreachable')
  await settings({ ZATCA_KEY_SECRET: VAULT_SECRET, ZATCA_SANDBOX_URL: addressOf() })
  answer = response => response.writeHead(503).end('<html>')
  expect(await activate()).toBe('authority_unreachable')
  answer = response => response.end('{"dispositionMessage": "ISSUED"}')
  expect(await activate()).toBe('authority_unclear')
  await settings({ ZATCA_KEY_SECRET: VAULT_SECRET, ZATCA_PRODUCTION_URL: addressOf() })
  expect(await activate()).toBe('authority_not_configured')
  expect(await status()).toBe('in_progress')
})

test('an answer counts only for the newest request, and a new request ends what was active', async () => {
  await generate()
  answer = async response => {
    await generate({ business_category: 'Wholesale' })
    certify('late')(response)
  }
  expect(await activate()).toBe('request_replaced')
  expect(await status()).toBe('in_progress')
  expect((await opened()).credential).toBeNull()

  answer = certify('second')
  expect(await activate()).toEqual({})
  expect(await status()).toBe('csid_active')
  for (const seen_status of ['in_progress', null]) expect(await generate({ seen_status })).toBe('active_by_now')
  expect(await status()).toBe('csid_active')
  await generate({ seen_status: 'csid_active' })
  expect(await status()).toBe('in_progress')
  expect((await opened()).credential).toBeNull()
})

test('without a secret for the vault no key is made', async () => {
  await settings({})
  expect(await generate()).toBe('vault_not_configured')
  await settings({ ZATCA_KEY_SECRET: 'short' })
  expect(await generate()).toBe('vault_not_configured')
  expect((await backend.db.query('select from app.zatca_keys where company_id = $1', [company])).rows).toEqual([])
})

test.each([
  ['a company for itself', () => generate({}, owner), 'not_authorized'],
  ['a company that certifies itself', () => activate({}, owner), 'not_authorized'],
  ['an unknown company', () => generate({ tenant_id: randomUUID() }), 'tenant_not_found'],
  ['an unknown company, certified', () => activate({ tenant_id: randomUUID() }), 'tenant_not_found'],
  ['a blank address', () => generate({ registered_address: ' ' }), 'missing_fields'],
  ['a short VAT number', () => generate({ vat_number: '31012239350000' }), 'invalid_vat_number'],
  ['no kind of invoice', () => generate({ invoice_type: '0000' }), 'missing_fields'],
  ['a name that no certificate holds', () => generate({ common_name: 'ن'.repeat(65) }), 'too_long_for_certificate'],
  ['a code of letters', () => activate({ otp: 'abcdef' }), 'missing_fields'],
])('%s is refused', async (_, ask, code) => {
  expect(await ask()).toBe(code)
  expect(asked).toEqual([])
})
