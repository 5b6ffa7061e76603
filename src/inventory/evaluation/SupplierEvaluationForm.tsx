import { useState } from 'react'
import type { NewRow, Supplier, SupplierEvaluation } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { uid } from '../../foundation/text/uid'
import { QUALIFICATION_STATUSES } from './texts'

export type EvaluationKind = SupplierEvaluation['kind']

interface SupplierEvaluationFormProps {
  kind: EvaluationKind
  supplier: Supplier
  /** Null when it wasn't saved, which the user knows by then. */
  onSave: (evaluation: NewRow<'supplier_evaluations'>) => Promise<SupplierEvaluation | null>
  onClose: () => void
}

const KIND_TITLES = { qualification: 'sp_qualification', compliance: 'sp_compliance', risk: 'sp_risk' } as const
const STATUSES = ['pending', 'approved', 'rejected'] as const
const SCORES = [1, 2, 3, 4, 5]

/** Adds a decision, a document or a risk to a supplier's scorecard. */
export function SupplierEvaluationForm({ kind, supplier, onSave, onClose }: SupplierEvaluationFormProps) {
  const { t, lang } = useLanguage()
  const [id] = useState(uid)
  const [title, setTitle] = useState('')
  const [status, setStatus] = useState<(typeof STATUSES)[number]>('approved')
  const [expiry, setExpiry] = useState('')
  const [score, setScore] = useState(3)
  const [note, setNote] = useState('')

  const ofKind = {
    qualification: { status },
    compliance: { expiry_date: expiry || null },
    risk: { score },
  }[kind]

  return (
    <Modal open title={`${apart(supplier.name)} — ${t(KIND_TITLES[kind])}`} onClose={onClose}>
      <Form
        id="eval"
        recordName={title}
        onSave={() =>
          onSave({ id, supplier_id: supplier.id, kind, title: title.trim(), note: note.trim() || null, ...ofKind })
        }
      >
        <FieldLabel label={t('ev_title')}>
          <input
            data-testid="eval-title"
            required
            value={title}
            onChange={({ target }) => setTitle(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        {kind === 'qualification' && (
          <FieldLabel label={t('ev_status')}>
            <select
              data-testid="eval-status"
              value={status}
              onChange={({ target }) => setStatus(STATUSES.find(one => one === target.value) ?? status)}
              className={inputCls}
            >
              {STATUSES.map(one => (
                <option key={one} value={one}>
                  {QUALIFICATION_STATUSES[one][lang]}
                </option>
              ))}
            </select>
          </FieldLabel>
        )}
        {kind === 'compliance' && (
          <FieldLabel label={t('ev_expiry')}>
            <DateInput data-testid="eval-expiry" value={expiry} onChange={({ target }) => setExpiry(target.value)} />
          </FieldLabel>
        )}
        {kind === 'risk' && (
          <FieldLabel label={t('ev_score')}>
            <select
              data-testid="eval-score"
              value={score}
              onChange={({ target }) => setScore(Number(target.value))}
              className={inputCls}
            >
              {SCORES.map(one => (
                <option key={one}>{one}</option>
              ))}
            </select>
          </FieldLabel>
        )}
        <FieldLabel label={t('ev_note')}>
          <textarea
            data-testid="eval-note"
            rows={2}
            value={note}
            onChange={({ target }) => setNote(target.value)}
            className={inputCls}
          />
        </FieldLabel>
      </Form>
    </Modal>
  )
}
