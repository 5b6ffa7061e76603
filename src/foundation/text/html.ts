import { textOf } from './numbers'

const HTML_ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/** Every text that a generated document takes from a record passes through this. */
export const escapeHtmlText = (value: unknown): string =>
  textOf(value).replace(/[&<>"']/g, character => HTML_ENTITIES[character])

export const escapeRegExp = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** The escaped source of a logo, or nothing when it could load more than an image. */
export function safeImageSrc(value: unknown): string {
  const allowed = /^(https:\/\/|data:image\/(png|jpg|jpeg|gif|webp|svg\+xml);base64,)/i
  return typeof value === 'string' && allowed.test(value) ? escapeHtmlText(value) : ''
}
