import { supabase } from '../../foundation/backend/client'
import type { Announcement } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { checkSharedFile, removeSharedFiles, uploadSharedFile } from '../../foundation/files/sharedFiles'
import { uid } from '../../foundation/text/uid'

export type Attachment = NonNullable<Announcement['attachments']>[number]

export const MAX_ATTACHMENTS = 3

/** Why these files can't join those that are there, by the text that says so; null when they can. */
export function attachmentFault(files: readonly File[], present: number) {
  if (present + files.length > MAX_ATTACHMENTS) return 'ss_att_max'
  for (const file of files) {
    const check = checkSharedFile(file)
    if (!check.ok) return `ss_up_err_${check.error}` as const
  }
  return null
}

export const removeAttachments = (files: readonly Attachment[]): Promise<boolean> =>
  removeSharedFiles(
    supabase,
    tenantContext.get().id,
    files.map(({ path }) => path),
  )

/** Stores files one after the other; null, and none of them left, when one can't be. */
export async function uploadAttachments(files: File[], kind: Announcement['kind']): Promise<Attachment[] | null> {
  const area = kind === 'decree' ? 'decisions' : 'announcements'
  const tenantId = tenantContext.get().id
  const stored: Attachment[] = []
  try {
    for (const file of files) {
      const { path, name, mime, size } = await uploadSharedFile(supabase, { tenantId, area, file, id: uid() })
      stored.push({ path, name, mime, size })
    }
    return stored
  } catch (error) {
    console.error('announcements:', error)
    await removeAttachments(stored)
    return null
  }
}
