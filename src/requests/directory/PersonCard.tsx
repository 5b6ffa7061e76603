/*
 * Draws one person of the directory, either as a row with contact actions or as a dialog with the
 * facts. Neither changes any data: the row hands viewing and editing to its parent through
 * callbacks, calling and mailing are plain links, and copying goes through useCopy. Which buttons
 * a row has depends on the filled fields of the entry and, for editing, on whether a callback was
 * given.
 */
import { Check, Copy, Eye, Mail, Pencil, Phone } from 'lucide-react'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Facts } from '../../foundation/kit/Facts'
import { iconBtnCls } from '../../foundation/kit/theme'
import { useCopy } from '../../foundation/kit/useCopy'
import { Portrait } from '../../foundation/records/Portrait'
import { callLink } from '../../foundation/reference/phoneNumbers'
import type { TextKey } from '../../foundation/text/dictionary'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import type { DirectoryEntry } from './directory'
import { directoryText } from './texts'

interface PersonCardProps {
  entry: DirectoryEntry
  onView: () => void
  /** Where the user may. */
  onEdit?: () => void
  /** Without the line that says how to reach him. */
  compact?: boolean
}

/** Somebody of the company, and the ways to reach him. */
export function PersonCard({ entry, onView, onEdit, compact }: PersonCardProps) {
  const { t, lang } = useLanguage()
  const { copied, copy } = useCopy()
  const { id, name, job_title, department, section, mobile, extension, email, office, shown } = entry
  // Empty parts drop out before joining, so no separator stands alone: a job title and a section
  // without a department give two parts and one dot.
  const place = [job_title, department, section].filter(Boolean)
  // Only the extension gets a label. An empty one stays empty through the && and is filtered out,
  // instead of leaving the bare label behind.
  const ways = [extension && `${directoryText(lang, 'ext')} ${ltr(extension)}`, mobile, email, office].filter(Boolean)
  // The mobile number is copied first, the extension only for want of one. Calling needs a mobile
  // number, so somebody with just an extension can be copied but not called.
  const number = mobile || extension
  // The label for screen readers adds the name, because the same buttons repeat for each person in
  // the list. The copy button sets className after spreading this; the other way round, its hiding
  // on narrow screens in the compact form would be lost.
  const named = (action: TextKey) => ({
    title: t(action),
    'aria-label': `${t(action)}: ${name}`,
    className: iconBtnCls,
  })

  // An entry that isn't shown carries a badge, so whoever sees it in the list can tell it from the
  // others.
  return (
    <div
      data-testid={`dir-emp-${id}`}
      className="flex min-w-0 flex-wrap items-center gap-x-2.5 py-2 text-sm sm:flex-nowrap"
    >
      <Portrait employee={entry} className={compact ? 'size-8 text-xs' : 'size-10 text-sm'} />
      <div className="min-w-0 grow leading-5 max-sm:basis-1/2">
        <p className="break-words font-medium text-slate-900">
          <bdi>{name}</bdi> {!shown && <Badge tone="none" text={t('ss_dir_hidden')} />}
        </p>
        {place.length > 0 && <p className="break-words text-slate-600 text-xs leading-5">{place.join(' · ')}</p>}
        {!compact && ways.length > 0 && (
          <p className="break-words text-slate-600 text-xs leading-5">{ltr(ways.map(apart).join('  ·  '))}</p>
        )}
      </div>
      <div className="flex shrink-0 max-sm:ms-12.5">
        {mobile && (
          <a data-testid={`dir-call-${id}`} href={callLink(mobile)} {...named('ss_dir_call')}>
            <Phone aria-hidden className="size-4" />
          </a>
        )}
        {email && (
          <a data-testid={`dir-mail-${id}`} href={`mailto:${email}`} {...named('ss_dir_mail')}>
            <Mail aria-hidden className="size-4" />
          </a>
        )}
        {number && (
          <button
            type="button"
            data-testid={`dir-copy-${id}`}
            onClick={() => copy(number)}
            {...named('ss_dir_copy')}
            className={`${iconBtnCls} ${compact ? 'max-sm:hidden' : ''}`}
          >
            {copied ? (
              <Check aria-hidden className="size-4 text-emerald-700" />
            ) : (
              <Copy aria-hidden className="size-4" />
            )}
          </button>
        )}
        <button type="button" data-testid={`dir-view-${id}`} onClick={onView} {...named('ss_dir_view')}>
          <Eye aria-hidden className="size-4" />
        </button>
        {onEdit && (
          <button type="button" data-testid={`dir-edit-${id}`} onClick={onEdit} {...named('ss_dir_edit')}>
            <Pencil aria-hidden className="size-4" />
          </button>
        )}
      </div>
    </div>
  )
}

/** All that colleagues know of somebody. */
export function PersonDetail({ entry, onClose }: { entry: DirectoryEntry; onClose: () => void }) {
  const { t } = useLanguage()
  const { name, department, section, job_title, extension, mobile, email, office, manager } = entry
  // Name, job title and department stand at the top and the last two again among the facts. There
  // the && passes an empty number or address on as it is, so ltr is only called with a real value.
  // The rows keep this fixed order whatever is filled in.
  return (
    <Modal open title={<bdi>{name}</bdi>} onClose={onClose}>
      <div data-testid="dir-detail" className="mb-5 flex items-center gap-4">
        <Portrait employee={entry} className="size-16 text-xl" />
        <div className="min-w-0">
          <p className="break-words font-semibold text-slate-900">
            <bdi>{name}</bdi>
          </p>
          <p className="break-words text-slate-600 text-sm">{[job_title, department].filter(Boolean).join(' · ')}</p>
        </div>
      </div>
      <Facts
        rows={[
          [t('ss_f_department'), department],
          [t('ss_f_section'), section],
          [t('ss_f_job'), job_title],
          [t('ss_f_extension'), extension && ltr(extension)],
          [t('ss_f_mobile'), mobile && ltr(mobile)],
          [t('ss_f_email'), email && ltr(email)],
          [t('ss_f_office'), office],
          [t('ss_f_manager'), manager],
        ]}
      />
      <p className="mt-5 text-slate-600 text-xs leading-5">{t('ss_dir_privacy')}</p>
    </Modal>
  )
}
