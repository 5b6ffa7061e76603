import type { PGlite } from './database'

const MEGABYTE = 1024 * 1024

/** What the storage refuses, in the words of the hosted service: the status that counts stands in the body. */
export class StorageRefusal extends Error {
  constructor(
    readonly status: number,
    readonly reason: string,
    message: string,
  ) {
    super(message)
  }

  toResponse(): Response {
    const body = { statusCode: String(this.status), error: this.reason, message: this.message }
    return Response.json(body, { status: 400 })
  }
}

interface Bucket {
  public: boolean
  file_size_limit: number | null
  allowed_mime_types: string[] | null
}

export async function findBucket(db: PGlite, id: string): Promise<Bucket> {
  const found = await db.query<Bucket>('select * from storage.buckets where id = $1', [id])
  if (!found.rows[0]) throw new StorageRefusal(404, 'Bucket not found', 'Bucket not found')
  return found.rows[0]
}

/** Reads the file of an upload and refuses what its bucket doesn't take. */
export async function readUpload(request: Request, bucket: Bucket) {
  const { file, maxAge } = await readFileAndAge(request)
  if (file.size > Number(bucket.file_size_limit ?? 50 * MEGABYTE)) {
    throw new StorageRefusal(413, 'Payload too large', 'The object exceeded the maximum allowed size')
  }
  const mimetype = file.type.split(';')[0].trim().toLowerCase() || 'application/octet-stream'
  if (bucket.allowed_mime_types && !bucket.allowed_mime_types.includes(mimetype)) {
    throw new StorageRefusal(415, 'invalid_mime_type', `mime type ${mimetype} is not supported`)
  }
  return { bytes: new Uint8Array(await file.arrayBuffer()), mimetype, maxAge: Number(maxAge ?? 3600) }
}

/** The client sends a file as a form, and bytes of any other kind as they are. */
async function readFileAndAge(request: Request): Promise<{ file: Blob; maxAge?: string }> {
  if (!request.headers.get('content-type')?.startsWith('multipart/form-data')) {
    return { file: await request.blob(), maxAge: /max-age=(\d+)/.exec(request.headers.get('cache-control') ?? '')?.[1] }
  }
  const form = await request.formData().catch(() => undefined)
  const file = form?.get('')
  if (!(file instanceof Blob)) throw new StorageRefusal(400, 'invalid_request', 'The form holds no file')
  return { file, maxAge: /^\d+$/.exec(String(form?.get('cacheControl')))?.[0] }
}
