/*
 * Draws one dialog for two tasks: publishing a position at once, or asking human resources for
 * somebody. Both keep what is typed as strings in a single draft, and `publishes` chooses the
 * fields, the wording, the checks and the row that is built from it. For publishing, the check and
 * the save both call `published`, so the errors and the stored row follow the same rules. The
 * caller receives the finished row through `onSave` and does the storing.
 */
import { type ComponentProps, useMemo, useState } from 'react'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { SuggestInput } from '../../foundation/forms/SuggestInput'
import { suggestNames } from '../../foundation/forms/suggestNames'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { inputCls } from '../../foundation/kit/theme'
import type { TextKey } from '../../foundation/text/dictionary'
import { useLanguage } from '../../foundation/text/language'
import { useExtendedVacancies } from './useExtendedVacancies'
import { buildVacancyRow, EMPLOYMENT_TYPES, hiringRequest, NEW_VACANCY, type VacancyDraft } from './vacancy'

interface VacancyFormProps {
  /** Publishes the position at once; otherwise human resources are asked for it. */
  publishes: boolean
  /**
   * Ends up in the row as the one who asks or who publishes. The id 'owner' is stored as null by
   * `hiringRequest`.
   */
  by: { id: string; name: string; department: string }
  /**
   * Offered as suggestions while typing. The first one fills the field when `by` has no
   * department.
   */
  departments: string[]
  /** Tells whether it was saved. */
  onSave: (row: ReturnType<typeof hiringRequest>) => Promise<boolean>
  onClose: () => void
}

/** Says whom the company looks for. */
export function VacancyForm({ publishes, by, departments, onSave, onClose }: VacancyFormProps) {
  const { t } = useLanguage()
  const extended = useExtendedVacancies()
  // The function runs on the first render alone, so a later change of `by` or `departments`
  // doesn't overwrite what was typed. With no department known at all the field starts empty, and
  // `required` asks for it.
  const [draft, setDraft] = useState(() => ({ ...NEW_VACANCY, department: by.department || departments[0] || '' }))
  const suggest = useMemo(() => suggestNames(departments.map(name => ({ name }))), [departments])
  // Merges into the latest draft instead of the one this render saw, so two changes in a row both
  // survive.
  const set = (changes: Partial<VacancyDraft>) => setDraft(current => ({ ...current, ...changes }))

  // Begins the test ids: the title is 'job-job_title' when publishing and 'hire-job_title' when
  // asking.
  const id = publishes ? 'job' : 'hire'
  // Sent again after a lost answer it is the same record, which not everybody who publishes may change.
  const [now] = useState(() => new Date().toISOString())
  // Built anew from the current draft at each call, while `now` stays that of the first render.
  // Sending again after a failure therefore gives the same `decided_at` and `published_at`.
  const published = () => buildVacancyRow(draft, by, now, { extended })
  // Gives the faults as one line, an empty string when there are none, and null for a mere
  // request, which `buildVacancyRow` doesn't judge. A blank title together with a count of 1000
  // gives the texts of `ss_job_err_title` and `ss_job_err_count`, parted by a dot.
  const check = () =>
    publishes
      ? published()
          .errors.map(fault => t(`ss_job_err_${fault}`))
          .join(' · ')
      : null

  // A labelled input bound to one field of the draft. `attributes` is spread last, so it can
  // override what stands before it. Don't use it for `employment_type`: that takes one of a fixed
  // list, which the select below looks up before setting it.
  const line = (key: keyof VacancyDraft, label: TextKey, attributes: ComponentProps<'input'> = {}) => (
    <FieldLabel label={t(label)}>
      <input
        data-testid={`${id}-${key}`}
        value={draft[key]}
        onChange={({ target }) => set({ [key]: target.value })}
        className={inputCls}
        {...attributes}
      />
    </FieldLabel>
  )
  // The same for longer texts, across the full width of the grid.
  const lines = (key: keyof VacancyDraft, label: TextKey) => (
    <FieldLabel label={t(label)} className="sm:col-span-full">
      <textarea
        data-testid={`${id}-${key}`}
        rows={3}
        value={draft[key]}
        onChange={({ target }) => set({ [key]: target.value })}
        className={inputCls}
      />
    </FieldLabel>
  )

  // The fields behind `extended` are the ones that `buildVacancyRow` checks and stores under the
  // same flag. Showing one of them without it would let somebody type what is then dropped.
  return (
    <Modal open wide={publishes} title={t(publishes ? 'ss_job_create' : 'vac_request')} onClose={onClose}>
      <Form
        id={id}
        recordName={draft.job_title}
        check={check}
        saveLabel={t(publishes ? 'ss_job_publish' : 'vac_send_hr')}
        onSave={() => onSave(publishes ? published().row : hiringRequest(draft, by))}
      >
        <div className="grid gap-x-4 sm:grid-cols-2">
          {line('job_title', 'vac_title', { required: true })}
          <FieldLabel label={t('vac_department')}>
            <SuggestInput
              data-testid={`${id}-department`}
              required
              value={draft.department}
              onText={department => set({ department })}
              suggest={suggest}
            />
          </FieldLabel>
          {publishes && extended && (
            <>
              {line('section', 'ss_f_section')}
              {line('location', 'ss_job_location')}
              <FieldLabel label={t('ss_job_type')}>
                <select
                  data-testid="job-type"
                  value={draft.employment_type}
                  onChange={({ target }) =>
                    set({ employment_type: EMPLOYMENT_TYPES.find(type => type === target.value) })
                  }
                  className={inputCls}
                >
                  {EMPLOYMENT_TYPES.map(type => (
                    <option key={type} value={type}>
                      {t(`ss_job_t_${type}`)}
                    </option>
                  ))}
                </select>
              </FieldLabel>
              {line('vacancies_count', 'ss_job_count', { inputMode: 'numeric', dir: 'ltr' })}
              <FieldLabel label={t('ss_job_closing')}>
                <DateInput
                  data-testid="job-closing"
                  value={draft.closing_date}
                  onChange={({ target }) => set({ closing_date: target.value })}
                />
              </FieldLabel>
              {line('experience', 'ss_job_experience')}
              {line('education', 'ss_job_education')}
            </>
          )}
          {line('skills', 'vac_skills')}
          <FieldLabel label={`${t('vac_salary')} (SAR)`}>
            <AmountInput
              data-testid={`${id}-salary`}
              value={draft.target_salary}
              onText={target_salary => set({ target_salary })}
            />
          </FieldLabel>
          {publishes && line('external_url', 'ss_job_link', { dir: 'ltr', placeholder: 'https://…' })}
          {publishes && extended && lines('requirements', 'ss_job_requirements')}
          {lines('description', 'vac_desc')}
        </div>
        {publishes && <p className="text-slate-600 text-xs leading-5">{t('ss_job_publish_note')}</p>}
      </Form>
    </Modal>
  )
}
