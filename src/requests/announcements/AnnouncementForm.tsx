/*
 * Edits one announcement, new or existing, in a modal and keeps its attachments in step with
 * whether it was saved. Chosen files wait in state and are checked at once, but are uploaded only
 * when the form is saved. Saving uploads what isn't stored yet, then hands the whole record to
 * `onSave`, whose answer settles who owns the uploads: the announcement after a success, this form
 * otherwise. What the form still owns when it unmounts is removed from storage.
 */
import { Paperclip, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { Announcement } from '../../foundation/backend/schema'
import { SHARED_FILE_LIMITS } from '../../foundation/files/sharedFiles'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { type Attachment, attachmentFault, removeAttachments, uploadAttachments } from './attachments'
import { announcementText } from './texts'

/**
 * The order is that of the options in the select. Each value also makes a text key, as `decree`
 * gives `ann_decree`, so a new kind needs a text of its own.
 */
export const ANNOUNCEMENT_KINDS = ['decree', 'compliance', 'calendar'] as const
/**
 * Puts a dot before each extension and joins them with commas, the form that the `accept`
 * attribute takes. It only narrows what the file picker offers, so `attachmentFault` still checks
 * what was chosen.
 */
const ACCEPTED = SHARED_FILE_LIMITS.doc.extensions.map(extension => `.${extension}`).join(',')

export type AnnouncementRecord = Pick<Announcement, 'kind' | 'title' | 'body' | 'starts_on' | 'ends_on' | 'attachments'>

interface AnnouncementFormProps {
  /** None for a new one. */
  initial?: Announcement
  /** Tells whether it was saved. */
  onSave: (record: AnnouncementRecord) => Promise<boolean>
  onClose: () => void
}

export function AnnouncementForm({ initial, onSave, onClose }: AnnouncementFormProps) {
  const { t, lang } = useLanguage()
  // The states take their first values from `initial` and don't follow it later. Showing another
  // announcement therefore needs a fresh mount.
  const [kind, setKind] = useState(initial?.kind ?? 'decree')
  const [title, setTitle] = useState(initial?.title ?? '')
  const [body, setBody] = useState(initial?.body ?? '')
  const [startsOn, setStartsOn] = useState(initial?.starts_on ?? todayISO())
  // An empty string stands for no date here. The date check is skipped while either date is empty,
  // and `save` turns the empty string into null.
  const [endsOn, setEndsOn] = useState(initial?.ends_on ?? '')
  const [files, setFiles] = useState<File[]>([])
  const [fault, setFault] = useState<ReturnType<typeof attachmentFault>>(null)
  // Attachments that the announcement already has. They count towards the limit and go back
  // unchanged into every record, since the form lists them without a button to remove them.
  const saved = initial?.attachments ?? []
  // They serve the next try too: after a lost answer the announcement may be stored with them.
  const [uploaded] = useState(() => new Map<File, Attachment>())
  // The map stays the same object for the life of the form, so this cleanup waits for the unmount
  // and reads the entries as they are then. That includes files that were uploaded in a failed try
  // and then taken off the list.
  useEffect(() => () => void removeAttachments([...uploaded.values()]), [uploaded])

  function add(chosen: File[]) {
    // The whole batch is taken or refused. With 2 saved attachments and none waiting, choosing 2
    // more makes 4, above the limit of 3, so neither is added. A batch that passes also clears the
    // message of an earlier one.
    const found = attachmentFault(chosen, saved.length + files.length)
    setFault(found)
    if (!found) setFiles([...files, ...chosen])
  }

  async function save() {
    setFault(null)
    // On a second try only files without an entry in the map are uploaded. The map goes by `File`
    // object, so two files with the same name are still told apart.
    const missing = files.filter(file => !uploaded.has(file))
    const stored = await uploadAttachments(missing, kind)
    // Null means that this batch left nothing to record. Files from earlier tries keep their
    // entries and serve again.
    if (!stored) {
      showToast(t('ss_up_err_upload'))
      return false
    }
    // Answers are matched to files by position, which holds because `uploadAttachments` stores
    // them one after the other in the order given. They are recorded before `onSave` runs, so that
    // a failed save doesn't lead to a second upload.
    for (const [at, file] of missing.entries()) uploaded.set(file, stored[at])
    // Saved attachments come first, then the new ones in the order of the list. A body of nothing
    // but spaces is stored as null.
    const isSaved = await onSave({
      kind,
      title: title.trim(),
      body: body.trim() || null,
      starts_on: startsOn || null,
      ends_on: endsOn || null,
      attachments: [...saved, ...files.flatMap(file => uploaded.get(file) ?? [])],
    })
    // Taking the files out of the map hands them over to the announcement. Without this the
    // cleanup at unmount would delete attachments that the stored row points to.
    if (isSaved) for (const file of files) uploaded.delete(file)
    return isSaved
  }

  return (
    <Modal open title={t(initial ? 'ss_news_edit' : 'ann_new')} onClose={onClose}>
      <Form
        id="ann"
        recordName={title}
        edited={{ row: initial }}
        saveLabel={initial ? undefined : t('ann_publish')}
        check={() => (startsOn && endsOn && endsOn < startsOn ? announcementText(lang, 'ends_first') : null)}
        onSave={save}
      >
        <FieldLabel label={t('ann_kind')}>
          <select
            data-testid="ann-kind"
            value={kind}
            onChange={({ target }) => setKind(ANNOUNCEMENT_KINDS.find(one => one === target.value) ?? kind)}
            className={inputCls}
          >
            {ANNOUNCEMENT_KINDS.map(one => (
              <option key={one} value={one}>
                {t(`ann_${one}`)}
              </option>
            ))}
          </select>
        </FieldLabel>
        <FieldLabel label={t('ann_title')}>
          <input
            data-testid="ann-title"
            required
            value={title}
            onChange={({ target }) => setTitle(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={t('ann_body')}>
          <textarea
            data-testid="ann-body"
            rows={3}
            value={body}
            onChange={({ target }) => setBody(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={t('ann_from')}>
            <DateInput data-testid="ann-from" value={startsOn} onChange={({ target }) => setStartsOn(target.value)} />
          </FieldLabel>
          <FieldLabel label={t('ann_to')}>
            <DateInput data-testid="ann-to" value={endsOn} onChange={({ target }) => setEndsOn(target.value)} />
          </FieldLabel>
        </div>
        <FieldLabel label={t('ss_att_title')} hint={t('ss_att_hint')}>
          <span className={`${secondaryBtnCls} has-focus-visible:outline-2`}>
            <Paperclip aria-hidden className="size-4" />
            {t('ss_att_choose')}
            <input
              type="file"
              multiple
              data-testid="ann-files"
              accept={ACCEPTED}
              onChange={({ target }) => {
                // The files are copied before the input is reset, because the reset empties its
                // selection. The reset itself lets the same file be chosen twice in a row, which
                // would otherwise fire no change event.
                const chosen = [...(target.files ?? [])]
                target.value = ''
                add(chosen)
              }}
              className="sr-only"
            />
          </span>
        </FieldLabel>
        {fault && (
          <Notice tone="risk" role="alert" testId="ann-error" className="mb-4">
            {t(fault)}
          </Notice>
        )}
        <ul className="-mt-2 mb-4 grid gap-1 text-slate-700 text-sm">
          {saved.map(({ path, name }) => (
            <li key={path} className="break-words py-1">
              <bdi>{name}</bdi>
            </li>
          ))}
          {files.map((file, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same file can be chosen twice
            <li key={at} data-testid={`ann-file-${at}`} className="flex items-center gap-2">
              <bdi className="min-w-0 break-words">{file.name}</bdi>
              <button
                type="button"
                aria-label={`${t('delete')}: ${file.name}`}
                onClick={() => setFiles(files.filter(one => one !== file))}
                className={iconBtnCls}
              >
                <X aria-hidden className="size-4" />
              </button>
            </li>
          ))}
        </ul>
        <p className="text-slate-600 text-xs leading-5">{t('ann_manual_note')}</p>
      </Form>
    </Modal>
  )
}
