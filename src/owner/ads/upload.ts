import type { SupabaseClient } from '@supabase/supabase-js'
import { randomCharacters } from '../../foundation/ads/design'
import { fileExtension, fileStem, NOT_PLAIN } from '../../foundation/files/fileNames'
import { failureReason, messageOf } from '../../foundation/forms/saveMessages'
import type { Lang } from '../../foundation/text/language'

const AD_MEDIA_BUCKET = 'ad-media'

const AD_IMAGE_TYPES = new Map([
  ['png', 'image/png'],
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['webp', 'image/webp'],
  ['gif', 'image/gif'],
])
const AD_IMAGE_MAX_BYTES = 4 * 1024 * 1024

/** The part of a file's name that is safe in an address; Arabic names leave none of it. */
export const adFileStem = (name: string): string => fileStem(name, NOT_PLAIN, 40) || 'img'

/** Why a picture can't be used in a design; nothing when it can. */
export function checkAdImage(file: File | null | undefined): 'no_file' | 'type' | 'empty' | 'size' | undefined {
  if (!file) return 'no_file'
  const type = AD_IMAGE_TYPES.get(fileExtension(file.name))
  if (!type || file.type !== type) return 'type'
  if (file.size <= 0) return 'empty'
  return file.size > AD_IMAGE_MAX_BYTES ? 'size' : undefined
}

/** How the files of each type begin, whatever they are called. */
const BEGINNINGS = new Map([
  ['image/png', '\x89PNG'],
  ['image/jpeg', '\xff\xd8\xff'],
  ['image/webp', 'RIFF'],
  ['image/gif', 'GIF8'],
])

/** Whether a file holds what its type says: anything else would be a hole in the design. */
export async function isPicture(file: File): Promise<boolean> {
  const bytes = new Uint8Array(await file.slice(0, 4).arrayBuffer())
  return String.fromCharCode(...bytes).startsWith(BEGINNINGS.get(file.type) ?? 'none')
}

/** Stores a picture for designs and gives its public address. */
export async function uploadAdImage(client: SupabaseClient, file: File | null | undefined): Promise<string> {
  const refusal = checkAdImage(file)
  if (refusal || !file) throw new Error(refusal)
  if (!(await isPicture(file))) throw new Error('type')
  const name = `${Date.now().toString(36)}-${randomCharacters(5)}-${adFileStem(file.name)}.${fileExtension(file.name)}`
  const bucket = client.storage.from(AD_MEDIA_BUCKET)
  const { error } = await bucket.upload(name, file, {
    contentType: file.type,
    cacheControl: '31536000',
    upsert: false,
  })
  if (error) throw error
  const { publicUrl } = bucket.getPublicUrl(name).data
  if (!publicUrl) throw new Error('no_url')
  return publicUrl
}

/** What the operator reads when an upload failed. */
export function adUploadErrorText(error: unknown, lang: Lang): string {
  const message = messageOf(error)
  const pick = (ar: string, en: string) => (lang === 'en' ? en : ar)
  if (message === 'type') {
    return pick(
      'نوع الملف غير مقبول: PNG أو JPG أو WebP أو GIF فقط.',
      'File type not accepted: PNG, JPG, WebP or GIF only.',
    )
  }
  if (message === 'size') return pick('الملف أكبر من 4 ميغابايت.', 'The file is larger than 4 MB.')
  if (message === 'empty') return pick('الملف فارغ.', 'The file is empty.')
  if (/bucket|not found/i.test(message)) {
    return pick(
      'نفّذ ملف 20261016000000_ad_studio.sql في Supabase أولاً.',
      'Run 20261016000000_ad_studio.sql in Supabase first.',
    )
  }
  return failureReason(error, lang)
}
