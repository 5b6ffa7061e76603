/*
 * Drives the file storage through the Supabase client and plain fetches, against a running backend
 * with two signed-up companies. All tests share that backend and its files pile up, so their order
 * counts: the first expects exactly one stored file, the last needs some left by the tests before
 * it. Tests in between that count files compare the folder before and after.
 */
import { readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { removeStrayFiles } from './storage'
import { type TestBackend, testBackend } from './testing'

let backend: TestBackend
let a: SupabaseClient
let b: SupabaseClient
/** The companies' own folders. */
let folderA: string

beforeAll(async () => {
  backend = await testBackend()
  // `own_folder` has no `with check`, so PostgreSQL applies its `using` condition to new rows too:
  // a company can neither read nor write outside the folder named after its user id. `pictures`
  // allows inserting only; reading a public picture needs no policy because openPublic doesn't
  // query as the caller.
  await backend.db.exec(`
    insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types) values
      ('private', 'private', false, null, null),
      ('pictures', 'pictures', true, 1000, '{image/png}');
    create policy own_folder on storage.objects for all to authenticated
      using (bucket_id = 'private' and (storage.foldername(name))[1] = auth.uid()::text);
    create policy pictures on storage.objects for insert to authenticated with check (bucket_id = 'pictures')`)
  a = await company('a@example.com')
  b = await company('b@example.com')
  // The user id doubles as the folder name, since `own_folder` compares the first part of the path
  // with `auth.uid()`.
  folderA = (await a.auth.getUser()).data.user!.id
})
afterAll(() => backend.close())

async function company(email: string) {
  const client = backend.client()
  await client.auth.signUp({ email, password: 'long enough' })
  return client
}

const file = (content: string, type: string) => new Blob([content], { type })
const storedFiles = () => readdir(join(backend.dataDir, 'storage'))

test('a private file comes back whole by its signed link, and no upload replaces it unasked', async () => {
  const files = a.storage.from('private')
  // The space checks that a name survives being encoded in an address and decoded again.
  const path = `${folderA}/hr/contract 1.pdf`
  const first = await files.upload(path, file('first', 'application/pdf'))
  expect(first.data).toMatchObject({ path, fullPath: `private/${path}` })
  const second = await files.upload(path, file('second', 'application/pdf'))
  expect(second.error).toMatchObject({ statusCode: '409', message: 'The resource already exists' })

  const { data } = await files.createSignedUrl(path, 600)
  const response = await fetch(data!.signedUrl)
  expect(await response.text()).toBe('first')
  expect(response.headers.get('content-type')).toBe('application/pdf')

  await files.upload(path, file('third', 'application/pdf'), { upsert: true })
  expect(await (await files.download(path)).data?.text()).toBe('third')
  // Three uploads leave one file: the refused second one removed its own, and the third removed
  // the first one's after replacing its row.
  expect(await storedFiles()).toHaveLength(1)
})

test("another company can't reach a private file by any road", async () => {
  const path = `${folderA}/secret.png`
  await a.storage.from('private').upload(path, file('secret', 'image/png'))
  const folderB = (await b.auth.getUser()).data.user!.id
  await b.storage.from('private').upload(`${folderB}/own.png`, file('own', 'image/png'))
  const files = b.storage.from('private')

  expect((await files.download(path)).error).toBeTruthy()
  expect((await files.createSignedUrl(path, 600)).error).toMatchObject({ statusCode: '404' })
  expect((await files.createSignedUrl(`${folderB}/../${path}`, 600)).error).toBeTruthy()
  // In a list the names travel inside the JSON body, where no URL parser resolves the `..`. The
  // third must therefore be dropped by isPlainName; it still gets an entry, only without a link.
  const several = await files.createSignedUrls([`${folderB}/own.png`, path, `${folderB}/../${path}`], 600)
  expect(several.data?.map(entry => !!entry.signedUrl)).toEqual([true, false, false])

  const own = several.data![0].signedUrl!
  expect(await (await fetch(own)).text()).toBe('own')
  // In turn: a token signed for another object, a climb hidden in `%2F` that shows only after
  // decoding, a private bucket asked for as a public one, and a climb towards the stored file
  // itself.
  for (const address of [
    own.replace(`${folderB}/own.png`, path),
    own.replace(`${folderB}/own.png`, `${folderB}%2F..%2F${path}`),
    `${backend.url}/storage/v1/object/public/private/${path}`,
    `${backend.url}/storage/v1/object/private/..%2f..%2fstorage%2f${(await storedFiles())[0]}`,
  ]) {
    // Refusals travel as HTTP 400 with their own code in the body: openPublic refuses the third
    // address with 404, yet 400 arrives here. The client's `statusCode` elsewhere in these tests
    // is the code from the body.
    expect((await fetch(address)).status, address).toBe(400)
  }

  expect((await files.upload(`${folderA}/planted.png`, file('x', 'image/png'))).error).toMatchObject({
    statusCode: '403',
  })
  expect((await files.upload(path, file('x', 'image/png'), { upsert: true })).error).toMatchObject({
    statusCode: '403',
  })
  // Row-level security hides the row from the delete instead of raising an error, so the answer is
  // an empty list. The download below proves that neither this nor the refused overwrite touched
  // the file.
  expect((await files.remove([path])).data).toEqual([])
  expect(await (await a.storage.from('private').download(path)).data?.text()).toBe('secret')
})

test('a signed link ends with its time', async () => {
  const path = `${folderA}/brief.txt`
  await a.storage.from('private').upload(path, file('x', 'text/plain'))
  const lasting = await a.storage.from('private').createSignedUrl(path, 60)
  const brief = await a.storage.from('private').createSignedUrl(path, 1)
  // The end is counted in whole seconds: a link signed at 10.9 for one second ends at 11, and the
  // check comes at 12.9 or later. The lasting link shows that the wait alone breaks nothing.
  await new Promise(done => setTimeout(done, 2_000))
  expect((await fetch(brief.data!.signedUrl)).status).toBe(400)
  expect((await fetch(lasting.data!.signedUrl)).status).toBe(200)
})

test('a public picture is open to all, kept by browsers, and within what its bucket takes', async () => {
  const pictures = a.storage.from('pictures')
  const uploaded = await pictures.upload('ad.png', file('picture', 'image/png'), { cacheControl: '31536000' })
  expect(uploaded.error).toBeNull()
  const response = await fetch(pictures.getPublicUrl('ad.png').data.publicUrl)
  expect(await response.text()).toBe('picture')
  expect(response.headers.get('cache-control')).toBe('max-age=31536000')

  // Each refusal below happens before upload writes its file, so the folder must look the same
  // afterwards.
  const before = await storedFiles()
  const refused = async (name: string, content: Blob, bucket = 'pictures') =>
    (await a.storage.from(bucket).upload(name, content)).error
  // One byte more than the 1000 that the bucket takes.
  expect(await refused('large.png', file('x'.repeat(1001), 'image/png'))).toMatchObject({ statusCode: '413' })
  expect(await refused('huge.png', file('x'.repeat(100_000), 'image/png'))).toMatchObject({ statusCode: '413' })
  expect(await refused('page.html', file('x', 'text/html'))).toMatchObject({ statusCode: '415' })
  // `\w` in isPlainName covers ASCII letters only, so this name is refused before its bucket is
  // looked up.
  expect(await refused('صورة.png', file('x', 'image/png'))).toMatchObject({ statusCode: '400' })
  expect(await refused('ad.png', file('x', 'image/png'), 'missing')).toMatchObject({ message: 'Bucket not found' })
  expect(await storedFiles()).toEqual(before)
})

test('an uploaded page never opens under the address of the service', async () => {
  const path = `${folderA}/page.svg`
  await a.storage.from('private').upload(path, file('<svg/>', 'image/svg+xml'))
  const { data } = await a.storage.from('private').createSignedUrl(path, 60)
  // The link is valid and asks for no download; the type alone, missing from SHOWN, makes it an
  // attachment.
  const { headers } = await fetch(data!.signedUrl)
  expect(headers.get('content-disposition')).toBe('attachment')
  expect(headers.get('x-content-type-options')).toBe('nosniff')
})

test('removing a record takes all its files along', async () => {
  const paths = [`${folderA}/record/1.txt`, `${folderA}/record/1-thumb.txt`]
  for (const path of paths) await a.storage.from('private').upload(path, file('x', 'text/plain'))
  const before = (await storedFiles()).length
  // PostgreSQL text can't hold a NUL character. Were the last name not filtered out, the whole
  // delete would fail and the two real files would stay.
  const removed = await a.storage.from('private').remove([...paths, 'not\0there'])
  expect(removed.data?.map(object => object.name).sort()).toEqual(paths.sort())
  expect(await storedFiles()).toHaveLength(before - 2)
})

test('a file that a killed process left without a row goes at the next start, no other does', async () => {
  const before = await storedFiles()
  // No row has the version `stray`, which is just what a process killed between writing file and
  // row leaves behind.
  await writeFile(join(backend.dataDir, 'storage', 'stray'), 'x')
  await removeStrayFiles(backend)
  expect(await storedFiles()).toEqual(before)
  expect(before.length).toBeGreaterThan(0)
})
