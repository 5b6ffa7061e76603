import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestBackend, testBackend } from './testing'

const GREETING = `
import { createClient } from '@supabase/supabase-js'
import { greeting } from '../../../src/greeting'

Deno.serve(async request => {
  const url = new URL(request.url)
  if (url.pathname.endsWith('/broken')) throw new Error('broken on purpose')
  const admin = createClient(Deno.env.get('SUPABASE_URL')!, JSON.parse(Deno.env.get('SUPABASE_SECRET_KEYS')!).default)
  const token = request.headers.get('authorization')!.replace('Bearer ', '')
  const { data } = await admin.auth.getUser(token)
  const { name } = await request.json()
  return Response.json({ path: url.pathname, said: greeting(name), to: data.user.email, secret: Deno.env.get('OWN_SECRET') })
})`

let project: string
const logged: string[] = []
let backend: TestBackend

beforeAll(async () => {
  project = await mkdtemp(join(tmpdir(), 'functions-'))
  const functionsDir = join(project, 'supabase', 'functions')
  await mkdir(join(functionsDir, 'greet'), { recursive: true })
  await mkdir(join(functionsDir, 'open'))
  await mkdir(join(project, 'src'))
  await writeFile(join(project, 'src', 'greeting.ts'), 'export const greeting = (name: string) => "Hello " + name')
  await writeFile(join(functionsDir, 'greet', 'index.ts'), GREETING)
  await writeFile(join(functionsDir, 'open', 'index.ts'), "Deno.serve(() => new Response('open to all'))")
  await writeFile(join(functionsDir, '.env'), 'OWN_SECRET=kept')
  await writeFile(join(project, 'supabase', 'config.toml'), '[functions.open]\nverify_jwt = false\n')
  backend = await testBackend({ functionsDir, log: line => logged.push(line) })
})
afterAll(async () => {
  await backend.close()
  await rm(project, { recursive: true })
})

test('a function knows its caller, its path, its secrets and the rules of the pages', async () => {
  const client = backend.client()
  await client.auth.signUp({ email: 'noura@example.com', password: 'long enough' })
  const call = () => client.functions.invoke('greet/some/path', { body: { name: 'Noura' } })
  const answer = { path: '/greet/some/path', said: 'Hello Noura', to: 'noura@example.com', secret: 'kept' }
  expect((await call()).data).toEqual(answer)

  await writeFile(join(project, 'src', 'greeting.ts'), 'export const greeting = (name: string) => "Welcome " + name')
  expect((await call()).data).toEqual({ ...answer, said: 'Welcome Noura' })
})

test('the key of the pages is no token: it opens tables, but functions only for who is signed in', async () => {
  const client = backend.client()
  const called = async (name: string) =>
    (await client.functions.invoke(name, { body: { name: 'Sara' } })).response?.status
  expect((await client.rpc('public_ads', { p_placement: 'login' })).data).toEqual([])
  expect((await client.from('customers').select()).error).toMatchObject({ code: '42501' })
  expect(await Promise.all(['open', 'greet'].map(called))).toEqual([200, 401])

  await client.auth.signUp({ email: 'sara@example.com', password: 'long enough' })
  expect((await client.from('customers').select()).data).toEqual([])
  expect(await called('greet')).toBe(200)
})

test('a failure is answered as one and told on the terminal', async () => {
  const { error } = await (await backend.owner()).functions.invoke('greet/broken')
  expect(error.context.status).toBe(500)
  expect(logged.join()).toContain('broken on purpose')
})

test('only functions that say so answer without a key', async () => {
  const status = async (name: string) => (await fetch(`${backend.url}/functions/v1/${name}`, { method: 'POST' })).status
  expect(await Promise.all(['open', 'greet', 'missing', '..%2Fopen'].map(status))).toEqual([200, 401, 404, 404])
})
