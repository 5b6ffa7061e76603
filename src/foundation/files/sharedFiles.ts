import type { SupabaseClient } from '@supabase/supabase-js'
import { fileExtension, fileStem, NOT_PLAIN } from './fileNames'

const BUCKET = 'shared-services'

/** The folders of a company in the storage. Each opens by the records of its own kind (`app.keep_files`). */
export const SHARED_FILE_AREAS = [
  'celebrations',
  'announcements',
  'decisions',
  'templates',
  'hr-regulations',
  'stakeholders',
] as const
export type SharedFileArea = (typeof SHARED_FILE_AREAS)[number]

const MEGABYTE = 1024 * 1024

export const SHARED_FILE_MIME_BY_EXT: Record<string, string> = {
  pdf: 'application/pdf',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
}

export const SHARED_FILE_LIMITS = {
  image: { extensions: ['png', 'jpg', 'jpeg'], maxBytes: 5 * MEGABYTE },
  doc: { extensions: Object.keys(SHARED_FILE_MIME_BY_EXT), maxBytes: 10 * MEGABYTE },
}
type SharedFileKind = keyof typeof SHARED_FILE_LIMITS

/** A stored file, as records keep it. */
export interface SharedFileRef {
  path: string
  /** As the user chose it, also in Arabic. */
  name: string
  mime: string
  size: number
  thumb_path: string | null
}

const withExtension = (stem: string, name: string): string =>
  [stem || 'file', fileExtension(name)].filter(Boolean).join('.')

/** A name that any system takes, Arabic letters included. @spare */
export const safeFileName = (name: string): string => withExtension(fileStem(name, /[^\w\u0600-\u06ff-]+/g, 60), name)

/** Where a file is stored. The service takes no Arabic there, so of such a name only the rest is left. */
export function sharedFilePath(tenantId: string | null | undefined, area: string, id: string, name: string): string {
  if (!SHARED_FILE_AREAS.some(known => known === area)) throw new Error(`bad area: ${area}`)
  if (!tenantId) throw new Error('no tenant')
  return `${tenantId}/${area}/${id}-${withExtension(fileStem(name, NOT_PLAIN, 60), name)}`
}

type FileCheck = { ok: true } | { ok: false; error: 'no_file' | 'type' | 'size' | 'empty' }

/** Whether a file can be kept. Its name and its type must tell the same. */
export function checkSharedFile(file: File | null | undefined, kind: SharedFileKind = 'doc'): FileCheck {
  const limits = SHARED_FILE_LIMITS[kind]
  if (!limits || !file) return { ok: false, error: 'no_file' }
  const extension = fileExtension(file.name)
  if (!limits.extensions.includes(extension) || file.type !== SHARED_FILE_MIME_BY_EXT[extension]) {
    return { ok: false, error: 'type' }
  }
  if (file.size > limits.maxBytes) return { ok: false, error: 'size' }
  return file.size > 0 ? { ok: true } : { ok: false, error: 'empty' }
}

/** What can show a file. */
export function sharedFileKind(mime: string | null | undefined, name = ''): 'image' | 'pdf' | 'doc' {
  if (mime?.startsWith('image/')) return 'image'
  return mime === 'application/pdf' || fileExtension(name) === 'pdf' ? 'pdf' : 'doc'
}

export const isTenantSharedPath = (tenantId: string | null | undefined, path: unknown): path is string =>
  !!tenantId && typeof path === 'string' && path.startsWith(`${tenantId}/`) && !path.includes('..')

/** The company's own among the files that a record names. Only these may be removed with it. */
export const tenantSharedPaths = (tenantId: string | null | undefined, paths: unknown[] | null | undefined): string[] =>
  (paths ?? []).filter(path => isTenantSharedPath(tenantId, path))

/** How long a link opens a file, in seconds. */
const OPEN_FOR = 600

/** A link that opens a file for a while. */
export async function signedSharedFileUrl(
  client: SupabaseClient,
  path: string | null | undefined,
  tenantId: string | null | undefined,
  seconds = OPEN_FOR,
): Promise<string> {
  if (!isTenantSharedPath(tenantId, path)) throw new Error('foreign_path')
  const { data, error } = await client.storage.from(BUCKET).createSignedUrl(path, seconds)
  if (error) throw error
  return data.signedUrl
}

/** Links to several files by their paths; those that can't be opened are left out. */
export async function signedSharedFileUrls(
  client: SupabaseClient,
  paths: readonly string[],
  tenantId: string | null | undefined,
): Promise<Record<string, string>> {
  const own = tenantSharedPaths(tenantId, [...paths])
  if (own.length === 0) return {}
  const { data } = await client.storage.from(BUCKET).createSignedUrls(own, OPEN_FOR)
  return Object.fromEntries(
    (data ?? []).flatMap(({ path, signedUrl, error }) => (path && signedUrl && !error ? [[path, signedUrl]] : [])),
  )
}

interface Upload {
  tenantId: string | null | undefined
  area: SharedFileArea
  file: File
  /** New for each upload: nothing is ever overwritten. */
  id: string
  thumb?: Blob | null
}

/** Stores a file that `checkSharedFile` accepted, and its small picture if it can. */
export async function uploadSharedFile(
  client: SupabaseClient,
  { tenantId, area, file, id, thumb }: Upload,
): Promise<SharedFileRef> {
  const bucket = client.storage.from(BUCKET)
  const store = async (path: string, content: Blob, contentType: string) =>
    (await bucket.upload(path, content, { contentType, upsert: false })).error

  const path = sharedFilePath(tenantId, area, id, file.name)
  const error = await store(path, file, file.type)
  if (error) throw error

  const thumbPath = sharedFilePath(tenantId, area, `${id}-thumb`, 'thumb.jpg')
  const hasThumb = !!thumb && !(await store(thumbPath, thumb, 'image/jpeg'))
  return { path, name: file.name, mime: file.type, size: file.size, thumb_path: hasThumb ? thumbPath : null }
}

/** Removes the files of a record that is gone, or was never saved. Tells whether it could. */
export async function removeSharedFiles(
  client: SupabaseClient,
  tenantId: string | null | undefined,
  paths: unknown[],
): Promise<boolean> {
  const own = tenantSharedPaths(tenantId, paths)
  if (own.length === 0) return true
  const { error } = await client.storage.from(BUCKET).remove(own)
  return !error
}
