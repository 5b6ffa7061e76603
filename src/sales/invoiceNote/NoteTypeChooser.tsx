import { FileMinus, FilePlus } from 'lucide-react'
import type { InvoiceNote } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { useLanguage } from '../../foundation/text/language'

interface NoteTypeChooserProps {
  /** An invoice that was cancelled whole can't become more. */
  cancelled?: boolean
  onChoose: (type: InvoiceNote['type']) => void
  onClose: () => void
}

const TYPES = [
  { type: 'credit', title: 'credit_note', use: 'credit_note_desc', Icon: FileMinus, look: 'text-rose-700 bg-rose-50' },
  { type: 'debit', title: 'debit_note', use: 'debit_note_desc', Icon: FilePlus, look: 'text-brand bg-brand-soft' },
] as const

/** Whether an invoice becomes less or more. */
export function NoteTypeChooser({ cancelled, onChoose, onClose }: NoteTypeChooserProps) {
  const { t } = useLanguage()
  return (
    <Modal open title={t('choose_note_type')} onClose={onClose}>
      <div className="grid gap-3 sm:grid-cols-2">
        {TYPES.filter(({ type }) => type === 'credit' || !cancelled).map(({ type, title, use, Icon, look }) => (
          <button
            key={type}
            type="button"
            data-testid={`note-${type}`}
            onClick={() => onChoose(type)}
            className="cursor-pointer rounded-xl border border-slate-200 p-4 text-start transition-colors hover:border-slate-400 hover:bg-slate-50"
          >
            <span className={`mb-3 grid size-10 place-content-center rounded-lg ${look}`}>
              <Icon aria-hidden className="size-5" />
            </span>
            <span className="block font-semibold text-slate-900">{t(title)}</span>
            <span className="mt-1 block text-sm text-slate-600">{t(use)}</span>
          </button>
        ))}
      </div>
    </Modal>
  )
}
