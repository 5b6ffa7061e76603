import { useEffect, useRef } from 'react'
import { supabase } from '../../foundation/backend/client'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { openSharedFile } from '../../foundation/files/openSharedFile'
import { checkSharedFile, removeSharedFiles, uploadSharedFile } from '../../foundation/files/sharedFiles'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FileInput } from '../../foundation/forms/FileInput'
import { showToast } from '../../foundation/kit/notices/toasts'
import { storedLang, useLanguage } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'
import { recordText } from './texts'

interface Attachment {
  file_path: string
  file_name: string
  mime: string
  size_bytes: number
}

const tell = (key: Parameters<typeof recordText>[1]) => showToast(`⚠️ ${recordText(storedLang(), key)}`)

/** Stores a file for a record: nothing where none was chosen, null where it couldn't, which the user is told. */
export async function uploadStakeholderEvidence(file: File | undefined): Promise<Partial<Attachment> | null> {
  if (!file) return {}
  if (!checkSharedFile(file, 'doc').ok) {
    tell('file_refused')
    return null
  }
  try {
    const { path, name, mime, size } = await uploadSharedFile(supabase, {
      tenantId: tenantContext.get().id,
      area: 'stakeholders',
      file,
      id: String(Date.now()),
    })
    return { file_path: path, file_name: name, mime, size_bytes: size }
  } catch (error) {
    console.warn('stakeholders:', error)
    tell('upload_failed')
    return null
  }
}

const removeFile = (path: string | null | undefined) =>
  path && removeSharedFiles(supabase, tenantContext.get().id, [path])

export const openStakeholderFile = (path: string | null): Promise<void> =>
  openSharedFile(path, `⚠️ ${recordText(storedLang(), 'not_opened')}`)

interface WithFile {
  id: string
  file_path: string | null
}

interface Records<Row extends WithFile> {
  insertRow: (record: never) => Promise<Row | null>
  updateRow: (id: string, patch: never) => Promise<boolean>
  deleteRow: (id: string) => Promise<boolean>
}

/** Lets the records of a register have a file each: its field below the form, and how they are saved and deleted with it. */
export function useAttachments<Row extends WithFile>(records: Records<Row>) {
  const chosen = useRef<File>(undefined)

  async function save(entered: object, row: Row | undefined): Promise<unknown> {
    const attachment = await uploadStakeholderEvidence(chosen.current)
    if (!attachment) return null
    const record = { ...entered, ...attachment } as never
    const saved = row ? await records.updateRow(row.id, record) : await records.insertRow(record)
    // What no record has any more, or never had.
    if (!saved) await removeFile(attachment.file_path)
    else if (attachment.file_path) await removeFile(row?.file_path)
    return saved
  }

  return {
    formFoot: (values: Record<string, unknown>) => (
      <AttachmentField
        stored={textOf(values.file_name)}
        onChoose={file => {
          chosen.current = file
        }}
      />
    ),
    onSave: save,
    async onDelete({ id, file_path }: Row) {
      const deleted = await records.deleteRow(id)
      if (deleted) await removeFile(file_path)
      return deleted
    },
  }
}

interface AttachmentFieldProps {
  /** The file that the record has already. */
  stored: string
  onChoose: (file: File | undefined) => void
}

function AttachmentField({ stored, onChoose }: AttachmentFieldProps) {
  const { lang } = useLanguage()
  const choose = useRef(onChoose)
  // That of the form before belongs to another record.
  useEffect(() => choose.current(undefined), [])
  return (
    <FieldLabel label={recordText(lang, 'attachment')} hint={stored && <bdi>{stored}</bdi>}>
      <FileInput data-testid="stk-attachment" accept=".pdf,.doc,.docx,.png,.jpg,.jpeg" onFile={onChoose} />
    </FieldLabel>
  )
}
