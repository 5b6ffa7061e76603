/*
 * Keeps each upload as a file named by a random version, and its bucket, name and type as a row in
 * `storage.objects`. handleStorage decodes the path, takes the first route that fits, checks the
 * name and passes on a Call. Uploading, downloading, signing and removing query as the caller;
 * signed and public links use the plain database handle, because the token or the bucket's public
 * flag has decided already. Files and rows are kept in step by order: a file is written before its
 * row and deleted after the row has let go of it.
 */
import { randomUUID } from 'node:crypto'
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { asCaller, type Caller, type PGlite, type Transaction } from './database'
import { findBucket, readUpload, StorageRefusal } from './storageUploads'
import { readToken, signToken } from './tokens'

interface StoredFiles {
  db: PGlite
  dataDir: string
}

/** What the file storage needs of the backend. */
export interface StorageContext extends StoredFiles {
  /**
   * Signs the links and checks them again, so links signed with another secret stop opening.
   */
  jwtSecret: string
}

/**
 * `bucket` and `name` are decoded and have passed isPlainName. On routes that name only a bucket,
 * `name` is empty.
 */
interface Call {
  request: Request
  context: StorageContext
  caller: Caller
  bucket: string
  name: string
}

interface StoredObject {
  id: string
  name: string
  /**
   * The name of the file on disk. It changes with each overwrite, while `id` stays.
   */
  version: string
  metadata: { mimetype: string; size: number; maxAge: number }
}

/**
 * The order decides, as patterns overlap: `object/public/pictures/ad.png` also fits the download
 * route, as bucket `public`, and `object/sign/private` fits the upload route, as bucket `sign`.
 * The handlers are function declarations because this table is built before the lines that define
 * them.
 */
const ROUTES: [method: string, path: RegExp, answer: (call: Call) => Promise<Response>][] = [
  ['GET', /^object\/public\/([^/]+)\/(.+)$/, openPublic],
  ['GET', /^object\/sign\/([^/]+)\/(.+)$/, openSigned],
  ['GET', /^object\/([^/]+)\/(.+)$/, download],
  ['POST', /^object\/sign\/([^/]+)\/(.+)$/, signOne],
  ['POST', /^object\/sign\/([^/]+)$/, signMany],
  ['POST', /^object\/([^/]+)\/(.+)$/, upload],
  ['DELETE', /^object\/([^/]+)$/, remove],
]

/** The part of the hosted service's file storage that the pages use. Row-level security decides who may do what. */
export async function handleStorage(request: Request, context: StorageContext, caller: Caller): Promise<Response> {
  try {
    const path = decodedPath(request)
    for (const [method, pattern, answer] of ROUTES) {
      const match = request.method === method && pattern.exec(path)
      if (!match) continue
      const [, bucket, name = ''] = match
      if (!isPlainName(name ? `${bucket}/${name}` : bucket)) throw new StorageRefusal(400, 'InvalidKey', 'Invalid key')
      // Without `await` a rejected handler would skip the catch below, and its refusal would end
      // as a 500.
      return await answer({ request, context, caller, bucket, name })
    }
    throw new StorageRefusal(404, 'not_found', 'Route not found')
  } catch (error) {
    if (error instanceof StorageRefusal) return error.toResponse()
    throw error
  }
}

function decodedPath(request: Request): string {
  try {
    // Decodes before any check, so `a%2F..%2Fb` reaches isPlainName as `a/../b`. A broken escape
    // such as `%zz` throws and becomes a 400.
    return decodeURIComponent(new URL(request.url).pathname).replace('/storage/v1/', '')
  } catch {
    throw new StorageRefusal(400, 'InvalidKey', 'Invalid key')
  }
}

/** Names are plain ASCII, as on the hosted service, and no part of one climbs. */
function isPlainName(name: string): boolean {
  // Empty parts are refused as well, so `/a`, `a/` and `a//b` fail, while `a..b` passes.
  const parts = name.split('/')
  return /^[\w!.*'() &$@=;:+,/-]{1,900}$/.test(name) && !parts.some(part => ['', '.', '..'].includes(part))
}

// Writing ------------------------------------------------------------------------------------------------------------

async function upload({ request, context, caller, bucket, name }: Call): Promise<Response> {
  // Bucket, size and type are settled before anything is written, so a refusal here leaves nothing
  // to clean up.
  const { bytes, mimetype, maxAge } = await readUpload(request, await findBucket(context.db, bucket))
  const overwrite = request.headers.get('x-upsert') === 'true'
  const version = randomUUID()
  const metadata = { mimetype, size: bytes.length, maxAge }

  // The file comes before its row: a row without its file would be a broken document.
  await mkdir(join(context.dataDir, 'storage'), { recursive: true })
  let replaced: StoredObject | undefined
  try {
    // `flush` waits until the bytes are on the disk, so that a row isn't committed ahead of them.
    await writeFile(fileOf(context, version), bytes, { flush: true })
    replaced = await asCaller(context.db, caller, async tx => {
      // Read in the same transaction and before the upsert, which overwrites the only record of
      // the old file's version.
      const [old] = overwrite ? await visibleObjects(tx, bucket, [name]) : []
      // `id` isn't among the updated columns: a first upload stores id v1 and version v1, an
      // overwrite leaves id v1 with version v2. That is why the answer prefers `replaced.id`.
      // Without this clause a taken name raises 23505.
      const replace = `on conflict (bucket_id, name) do update
        set version = excluded.version, metadata = excluded.metadata, updated_at = now()`
      await tx.query(
        `insert into storage.objects (id, version, bucket_id, name, metadata, owner, owner_id)
         values ($1, $1, $2, $3, $4, auth.uid(), auth.uid()::text) ${overwrite ? replace : ''}`,
        [version, bucket, name, metadata],
      )
      return old
    })
  } catch (error) {
    // No row points to the new file. `force` covers the case that writeFile failed before creating
    // it.
    await rm(fileOf(context, version), { force: true })
    throw refusalOf(error)
  }
  // Only after the commit: deleted earlier, the old file would be missing if the transaction
  // rolled back.
  if (replaced) await rm(fileOf(context, replaced.version), { force: true })
  return Response.json({ Id: replaced?.id ?? version, Key: `${bucket}/${name}` })
}

/** The database's refusals in the words of the hosted service. */
function refusalOf(error: unknown): unknown {
  // 23505 is PostgreSQL's unique violation, 42501 its insufficient privilege. Other errors pass
  // through unchanged and end as a 500.
  const code = error instanceof Error && 'code' in error ? error.code : undefined
  if (code === '23505') return new StorageRefusal(409, 'Duplicate', 'The resource already exists')
  if (code === '42501') {
    return new StorageRefusal(403, 'Unauthorized', 'new row violates row-level security policy')
  }
  return error
}

async function remove({ request, context, caller, bucket }: Call): Promise<Response> {
  const names = namesField((await readBody(request)).prefixes)
  // `returning *` names just the rows that were deleted, so a name that is missing or hidden from
  // the caller costs no file.
  const removed = await asCaller(context.db, caller, tx =>
    tx.query<StoredObject>('delete from storage.objects where bucket_id = $1 and name = any($2) returning *', [
      bucket,
      names.filter(isPlainName),
    ]),
  )
  for (const { version } of removed.rows) await rm(fileOf(context, version), { force: true })
  return Response.json(removed.rows)
}

/** Removes the files that a killed process left without a row. */
export async function removeStrayFiles(context: StoredFiles): Promise<void> {
  // Before the first upload there is no folder, which counts as empty.
  const files = await readdir(join(context.dataDir, 'storage')).catch(() => [])
  const objects = await context.db.query<{ version: string }>('select version from storage.objects')
  const known = new Set(objects.rows.map(object => object.version))
  for (const file of files) if (!known.has(file)) await rm(fileOf(context, file))
}

// Reading ------------------------------------------------------------------------------------------------------------

async function signOne({ request, context, caller, bucket, name }: Call): Promise<Response> {
  const lifetime = lifetimeField(await readBody(request))
  // The caller's right is checked here, once. Afterwards the link opens for whoever holds it,
  // until it expires.
  const [object] = await asCaller(context.db, caller, tx => visibleObjects(tx, bucket, [name]))
  if (!object) throw new StorageRefusal(404, 'not_found', 'Object not found')
  return Response.json({ signedURL: signedAddress(context, bucket, name, lifetime) })
}

async function signMany({ request, context, caller, bucket }: Call): Promise<Response> {
  const body = await readBody(request)
  const lifetime = lifetimeField(body)
  const names = namesField(body.paths)
  const objects = await asCaller(context.db, caller, tx => visibleObjects(tx, bucket, names))
  const visible = new Set(objects.map(object => object.name))
  // One entry for each name asked for, in that order and with duplicates, whatever order the rows
  // came in.
  return Response.json(
    names.map(path => ({
      path,
      error: visible.has(path) ? null : 'Either the object does not exist or you do not have access to it',
      signedURL: visible.has(path) ? signedAddress(context, bucket, path, lifetime) : null,
    })),
  )
}

function signedAddress({ jwtSecret }: StorageContext, bucket: string, name: string, lifetime: number): string {
  // Date.now() counts milliseconds, `exp` seconds: at 1,700,000,000,500 a lifetime of 600 gives
  // 1,700,000,600.
  const exp = Math.floor(Date.now() / 1000) + lifetime
  return `/object/sign/${bucket}/${name}?token=${signToken(jwtSecret, { url: `${bucket}/${name}`, exp })}`
}

async function openSigned({ request, context, bucket, name }: Call): Promise<Response> {
  const claims = readToken(context.jwtSecret, new URL(request.url).searchParams.get('token') ?? '')
  // The token must name this very object. An unreadable token gives no claims, so it fails the
  // same comparison.
  if (claims?.url !== `${bucket}/${name}`) {
    throw new StorageRefusal(400, 'InvalidJWT', 'The link is invalid or has expired')
  }
  // Looked up by name at opening time: after an overwrite the link shows the new content, after a
  // removal it gets a 404.
  return sendFile(request, context, (await visibleObjects(context.db, bucket, [name]))[0])
}

async function openPublic({ request, context, bucket, name }: Call): Promise<Response> {
  // A private bucket is answered as if it didn't exist.
  if (!(await findBucket(context.db, bucket)).public)
    throw new StorageRefusal(404, 'Bucket not found', 'Bucket not found')
  return sendFile(request, context, (await visibleObjects(context.db, bucket, [name]))[0])
}

async function download({ request, context, caller, bucket, name }: Call): Promise<Response> {
  const [object] = await asCaller(context.db, caller, tx => visibleObjects(tx, bucket, [name]))
  const response = await sendFile(request, context, object)
  // The address is the same for everybody, the right to read it isn't.
  response.headers.set('cache-control', 'no-store')
  return response
}

/** Types that a browser may show under the pages' own address. A page or a drawing could run scripts there. */
const SHOWN = ['image/png', 'image/jpeg', 'image/webp', 'image/gif', 'application/pdf']

async function sendFile(request: Request, context: StorageContext, object?: StoredObject): Promise<Response> {
  if (!object) throw new StorageRefusal(404, 'not_found', 'Object not found')
  const { mimetype, maxAge } = object.metadata
  // Without the parameter this is null and the type decides. `?download=` gives an empty string:
  // an attachment without a name. `?download=a b.pdf` gives `filename*=UTF-8''a%20b.pdf`.
  const saveAs = new URL(request.url).searchParams.get('download')
  return new Response(await readFile(fileOf(context, object.version)), {
    headers: {
      'content-type': mimetype,
      'cache-control': `max-age=${maxAge}`,
      'x-content-type-options': 'nosniff',
      'content-disposition':
        saveAs === null && SHOWN.includes(mimetype)
          ? 'inline'
          : `attachment${saveAs ? `; filename*=UTF-8''${encodeURIComponent(saveAs)}` : ''}`,
    },
  })
}

/** The objects of these names that whoever runs the query may see. */
async function visibleObjects(by: PGlite | Transaction, bucket: string, names: string[]): Promise<StoredObject[]> {
  // Names that don't pass are left out, not refused. The rows come in no fixed order, and a name
  // asked for twice yields one row.
  const found = await by.query<StoredObject>('select * from storage.objects where bucket_id = $1 and name = any($2)', [
    bucket,
    names.filter(isPlainName),
  ])
  return found.rows
}

const fileOf = ({ dataDir }: StoredFiles, version: string) => join(dataDir, 'storage', version)

// What requests say ---------------------------------------------------------------------------------------------------

async function readBody(request: Request): Promise<Record<string, unknown>> {
  // Broken JSON and a literal `null` are refused alike. An array gets through, but has none of the
  // fields checked next.
  const body: unknown = await request.json().catch(() => null)
  if (typeof body !== 'object' || body === null) throw new StorageRefusal(400, 'invalid_request', 'Invalid JSON')
  return { ...body }
}

function namesField(value: unknown): string[] {
  // An empty list passes and matches nothing.
  if (!Array.isArray(value) || value.length > 1000 || !value.every(name => typeof name === 'string')) {
    throw new StorageRefusal(400, 'invalid_request', 'A list of at most 1000 names is needed')
  }
  return value
}

function lifetimeField({ expiresIn }: Record<string, unknown>): number {
  // Refuses 0, 1.5 and the string "600"; there is no upper bound.
  if (typeof expiresIn !== 'number' || !Number.isInteger(expiresIn) || expiresIn < 1) {
    throw new StorageRefusal(400, 'invalid_request', 'expiresIn must be a whole number of seconds')
  }
  return expiresIn
}
