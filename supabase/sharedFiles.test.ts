/*
 * Checks, against a running test backend, who may upload, open and remove files in the
 * shared-services bucket. One setup builds two companies: an owner with a reader and a publisher,
 * and a neighbour who owns the other. The tests upload through the same functions that the app
 * uses, then insert or delete records that hold the returned path, because access follows those
 * records and not the upload. The clients and the upload counter are shared by all tests, so
 * records and files from earlier tests remain.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../backend/testing'
import { type SharedFileArea, signedSharedFileUrl, uploadSharedFile } from '../src/foundation/files/sharedFiles'

let backend: TestBackend
let owner: SupabaseClient
let company: string
let reader: SupabaseClient
let publisher: SupabaseClient
let neighbour: SupabaseClient
let neighbours: string

const idOf = async (client: SupabaseClient) => (await client.auth.getUser()).data.user!.id

beforeAll(async () => {
  backend = await testBackend()
  owner = await backend.owner()
  // A company's id is its owner's user id. It is also the first folder of every path, which is
  // what keeps the two companies' files apart.
  company = await idOf(owner)
  neighbour = await backend.owner()
  neighbours = await idOf(neighbour)
  reader = await staff()
  publisher = await staff('shared_services.celebrations.publish', 'shared_services.news.create')
})
afterAll(() => backend.close())

/**
 * A staff member starts as a fresh owner login, which the service key then ties to this company by
 * a row in staff_logins. Without grants the result is a plain reader.
 */
async function staff(...grants: string[]) {
  const client = await backend.owner()
  const login = { user_id: await idOf(client), company_id: company, permissions: { ver: 2, grants } }
  await backend.client(backend.serviceKey).from('staff_logins').insert(login).throwOnError()
  return client
}

/**
 * Runs on through all tests, so no two uploads share a path. The first test expects "1-file.png"
 * and therefore has to make the first upload.
 */
let count = 0
const upload = (by: SupabaseClient, area: SharedFileArea = 'celebrations', tenantId = company) =>
  uploadSharedFile(by, {
    tenantId,
    area,
    id: String(++count),
    file: new File([area], 'تهنئة العيد.png', { type: 'image/png' }),
    thumb: new Blob(['small'], { type: 'image/jpeg' }),
  })

/**
 * The company is taken from the path and not from the caller, so the neighbour asks for exactly
 * the same file as the reader. A refused signature counts as not opening, and a link counts only
 * once it has been fetched.
 */
const opens = async (by: SupabaseClient, path: string | null) => {
  const link = await signedSharedFileUrl(by, path, path?.split('/')[0]).catch(() => null)
  return !!link && (await fetch(link)).ok
}

test('a file opens for whoever reads its record, once there is one', async () => {
  const file = await upload(publisher)
  expect(file).toMatchObject({ name: 'تهنئة العيد.png', path: `${company}/celebrations/1-file.png` })
  expect(await opens(reader, file.path)).toBe(false)
  await publisher
    .from('milestones')
    .insert({ kind: 'personal', title: 'العيد', image_path: file.path, image_thumb_path: file.thumb_path })
    .throwOnError()
  for (const path of [file.path, file.thumb_path]) {
    expect([await opens(reader, path), await opens(neighbour, path)]).toEqual([true, false])
  }

  const decision = await upload(publisher, 'decisions')
  // The uploaded file comes second in the list, so a rule that looked only at the first attachment
  // would fail here.
  const attachments = [{ path: 'another' }, { path: decision.path, name: decision.name }]
  await publisher.from('announcements').insert({ title: 'قرار', attachments }).throwOnError()
  expect(await opens(reader, decision.path)).toBe(true)
})

test('no record opens the file of another company or of another kind of record', async () => {
  const theirs = await upload(neighbour, 'celebrations', neighbours)
  const other = await upload(publisher, 'announcements')
  // The insert itself succeeds in both cases. What must not follow from it is access: one path
  // lies in the neighbour's folder, the other under announcements while the record is a milestone.
  for (const image_path of [theirs.path, other.path]) {
    await owner.from('milestones').insert({ kind: 'personal', title: 'X', image_path }).throwOnError()
    expect(await opens(reader, image_path)).toBe(false)
  }
})

test('only who writes the records adds and removes files, each in the own company', async () => {
  await expect(upload(reader)).rejects.toMatchObject({ statusCode: '403' })
  // The neighbour uploads with the default tenantId, so this is an attempt to write into the first
  // company's folder.
  await expect(upload(neighbour)).rejects.toMatchObject({ statusCode: '403' })
  await expect(upload(owner, 'templates')).rejects.toMatchObject({ statusCode: '403' })

  const { path } = await upload(publisher)
  // Storage answers a removal that the rules don't allow with a list lacking the file, not with an
  // error, so the length tells 0 from 1.
  const remove = async (by: SupabaseClient) => (await by.storage.from('shared-services').remove([path])).data?.length
  const record = { id: 'with a file', kind: 'personal', title: 'X', image_path: path }
  await owner.from('milestones').insert(record).throwOnError()
  // As long as somebody's record has it, it stays.
  expect([await remove(publisher), await remove(owner)]).toEqual([0, 0])
  await owner.from('milestones').delete().eq('id', record.id).throwOnError()
  // The calls run from left to right. The publisher has to come last, since after a successful
  // removal the others would get 0 whatever their rights.
  expect([await remove(reader), await remove(neighbour), await remove(publisher)]).toEqual([0, 0, 1])
})

test('identity cards and contracts open for the partners’ view alone, and stay as long as any record has them', async () => {
  const login = async (permissions: object) => {
    const client = await backend.owner()
    const row = { user_id: await idOf(client), company_id: company, permissions: { ver: 2, ...permissions } }
    await backend.client(backend.serviceKey).from('staff_logins').insert(row).throwOnError()
    return client
  }
  const partners = await login({ views: ['stakeholders'] })
  const finance = await login({ views: ['journal'], approvals: ['finance'] })
  const card = await upload(owner, 'stakeholders')
  await owner.from('stk_documents').insert({ title: 'ID', kind: 'id', file_path: card.path }).throwOnError()
  const readers = [owner, partners, finance, reader, neighbour]
  // The results follow the order of readers: the owner and the partners' view open the card, while
  // finance, the plain reader and the neighbour don't.
  expect(await Promise.all(readers.map(by => opens(by, card.path)))).toEqual([true, true, false, false, false])
  await expect(upload(finance, 'stakeholders')).rejects.toMatchObject({ statusCode: '403' })

  // So does the resolution by which a link was allowed.
  const resolution = await upload(owner, 'stakeholders')
  const sides = { holding_name: 'Holding', holding_cr: '1010000001', sub_name: 'Sub', sub_cr: '1010000002' }
  await backend
    .client(backend.serviceKey)
    .from('stk_links')
    .insert({
      ...sides,
      holding_tenant: neighbours,
      sub_tenant: company,
      mode: 'manual',
      scope: 'full',
      evidence_path: resolution.path,
    })
    .throwOnError()
  // No record names this third file, so a single removal of all three paths must take it and leave
  // the other two.
  const loose = await upload(owner, 'stakeholders')
  const paths = [card.path, resolution.path, loose.path]
  const { data } = await owner.storage.from('shared-services').remove(paths)
  expect(data?.map(({ name }) => name)).toEqual([loose.path])
  expect([await opens(partners, resolution.path), await opens(neighbour, resolution.path)]).toEqual([true, false])
})
