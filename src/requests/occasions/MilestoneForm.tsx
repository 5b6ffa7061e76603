/*
 * Collects a personal or project occasion, with an optional photo, and passes it to its owner as a
 * finished record. Nothing leaves the dialog while the reader types: the fields and the chosen
 * file stay in component state until the form is saved. Saving first stores the photo, because the
 * record needs its paths, and then calls onSave. If onSave answers false, the stored photo is
 * removed again, so that a failed attempt leaves no file without a record.
 */
import { ImageUp, X } from 'lucide-react'
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Milestone } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { checkSharedFile, removeSharedFiles, uploadSharedFile } from '../../foundation/files/sharedFiles'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { ColleagueInput } from '../../foundation/records/ColleagueInput'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { imageThumbnail } from '../files/imageThumbnail'

/**
 * The order here is the order in the select. Each entry also needs a translation under ms_ plus
 * its name, and the state's type is derived from this list, so a new kind starts here.
 */
const KINDS = ['personal', 'project'] as const
/**
 * Works like the kinds, with translations under ms_occ_. The choice applies to personal occasions;
 * a project is saved with null.
 */
const OCCASIONS = ['marriage', 'birth', 'certification', 'other'] as const

export type OccasionRecord = Pick<
  Milestone,
  | 'kind'
  | 'occasion'
  | 'title'
  | 'person_name'
  | 'event_date'
  | 'note'
  | 'image_path'
  | 'image_thumb_path'
  | 'image_name'
  | 'image_mime'
>

/** Stores a photo with its small copy; null when it can't be. */
async function uploadPhoto(file: File) {
  // The thumbnail, the tenant lookup and the upload share one try, so a failure in any of them
  // ends the same way: logged here, and null for the caller, which then tells the reader.
  try {
    const thumb = await imageThumbnail(file)
    const tenantId = tenantContext.get().id
    // The upload gets a fresh id for each attempt, so saving again after a failure doesn't reuse
    // the earlier one.
    return await uploadSharedFile(supabase, { tenantId, area: 'celebrations', file, id: uid(), thumb })
  } catch (error) {
    console.error('milestones:', error)
    return null
  }
}

interface MilestoneFormProps {
  /** Tells whether it was saved. */
  onSave: (record: OccasionRecord) => Promise<boolean>
  onClose: () => void
}

export function MilestoneForm({ onSave, onClose }: MilestoneFormProps) {
  const { t } = useLanguage()
  const [kind, setKind] = useState<(typeof KINDS)[number]>('personal')
  // Keeps its value while the kind is project and the select is hidden, so switching back to
  // personal shows the earlier choice.
  const [occasion, setOccasion] = useState<(typeof OCCASIONS)[number]>('marriage')
  const [title, setTitle] = useState('')
  const [person, setPerson] = useState('')
  // Starts at today, but may be cleared; an empty date is saved as null.
  const [date, setDate] = useState(todayISO())
  const [note, setNote] = useState('')
  // The file is only held here until saving. Taking it out of the form therefore needs no clean-up
  // in storage.
  const [photo, setPhoto] = useState<File | null>(null)
  const [fault, setFault] = useState('')
  const isPersonal = kind === 'personal'

  function choose(file: File | undefined) {
    // Without a file there is nothing to check, and an earlier photo with its message stays as it
    // was.
    if (!file) return
    const check = checkSharedFile(file, 'image')
    // A refused file also drops the photo chosen before it, so the name shown next to the message
    // is never that of another file. An accepted one clears the old message.
    setPhoto(check.ok ? file : null)
    // The error code becomes part of the translation key, except that 'type' is worded for
    // pictures: it gives ss_up_err_image, not ss_up_err_type. Any other code needs its own
    // ss_up_err_ text.
    setFault(check.ok ? '' : t(`ss_up_err_${check.error === 'type' ? 'image' : check.error}`))
  }

  async function save() {
    // Without a photo this is null and no upload is tried. With one, null means that the upload
    // failed, which is why the next check looks at both values.
    const stored = photo && (await uploadPhoto(photo))
    if (photo && !stored) {
      showToast(t('ss_up_err_upload'))
      return false
    }
    // Empty optional fields are stored as null, not as empty text: a note of three spaces is
    // trimmed to '' and becomes null. For a project, the person is dropped even if a name was
    // typed before the kind was switched.
    const saved = await onSave({
      kind,
      occasion: isPersonal ? occasion : null,
      title: title.trim(),
      person_name: (isPersonal && person.trim()) || null,
      event_date: date || null,
      note: note.trim() || null,
      image_path: stored?.path ?? null,
      image_thumb_path: stored?.thumb_path ?? null,
      image_name: stored?.name ?? null,
      image_mime: stored?.mime ?? null,
    })
    // The photo went up before the record was tried, so a refused record would leave both the
    // picture and its small copy behind.
    if (!saved && stored) await removeSharedFiles(supabase, tenantContext.get().id, [stored.path, stored.thumb_path])
    return saved
  }

  return (
    <Modal open title={t('ms_new')} onClose={onClose}>
      <Form id="ms" recordName={title} saveLabel={t('ann_publish')} onSave={save}>
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={t('ms_kind')}>
            <select
              data-testid="ms-kind"
              value={kind}
              onChange={({ target }) => setKind(KINDS.find(one => one === target.value) ?? kind)}
              className={inputCls}
            >
              {KINDS.map(one => (
                <option key={one} value={one}>
                  {t(`ms_${one}`)}
                </option>
              ))}
            </select>
          </FieldLabel>
          {isPersonal && (
            <FieldLabel label={t('ms_occasion')}>
              <select
                data-testid="ms-occasion"
                value={occasion}
                onChange={({ target }) => setOccasion(OCCASIONS.find(one => one === target.value) ?? occasion)}
                className={inputCls}
              >
                {OCCASIONS.map(one => (
                  <option key={one} value={one}>
                    {t(`ms_occ_${one}`)}
                  </option>
                ))}
              </select>
            </FieldLabel>
          )}
        </div>
        <FieldLabel label={t('ms_title')}>
          <input
            data-testid="ms-title"
            required
            value={title}
            onChange={({ target }) => setTitle(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        {isPersonal && (
          <FieldLabel label={t('ms_person')}>
            <ColleagueInput data-testid="ms-person" value={person} onText={setPerson} />
          </FieldLabel>
        )}
        <FieldLabel label={t('ss_ms_date')}>
          <DateInput data-testid="ms-date" value={date} onChange={({ target }) => setDate(target.value)} />
        </FieldLabel>
        <FieldLabel label={t('ms_note')}>
          <input
            data-testid="ms-note"
            value={note}
            onChange={({ target }) => setNote(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={t('ss_ms_image')} hint={t('ss_ms_image_hint')}>
          <span className="flex items-center gap-2">
            <span className={`${secondaryBtnCls} min-w-0 has-focus-visible:outline-2`}>
              <ImageUp aria-hidden className="size-4 shrink-0" />
              <bdi className="min-w-0 truncate">{photo?.name ?? t('ss_ms_choose')}</bdi>
              <input
                type="file"
                data-testid="ms-image"
                accept=".jpg,.jpeg,.png"
                onChange={({ target }) => {
                  // The file has to be taken out before the next line, since emptying the input
                  // also empties its list of files. The File itself stays usable.
                  const [file] = target.files ?? []
                  // A browser reports a change only when the value differs, so without this the
                  // same file could not be chosen twice in a row, for example after it was
                  // removed.
                  target.value = ''
                  choose(file)
                }}
                className="sr-only"
              />
            </span>
            {photo && (
              <button
                type="button"
                data-testid="ms-image-remove"
                aria-label={`${t('delete')}: ${photo.name}`}
                onClick={() => setPhoto(null)}
                className={iconBtnCls}
              >
                <X aria-hidden className="size-4" />
              </button>
            )}
          </span>
        </FieldLabel>
        {fault && (
          <Notice tone="risk" role="alert" testId="ms-error" className="mb-4">
            {fault}
          </Notice>
        )}
        <p className="text-slate-600 text-xs leading-5">{t('ss_ms_no_money')}</p>
      </Form>
    </Modal>
  )
}
