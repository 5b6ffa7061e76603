/*
 * Edits one request type together with its approval flow and hands the result to the caller's
 * `onSave`. The plain fields live in `draft`, while the stages are kept in a list of their own, as
 * typed text with a local id. Each row reports partial changes, which are merged into the stage
 * with that id. On saving, `validateRequestFlow` turns the typed stages into the ones that are
 * stored, and these replace the stages of the draft; the same function supplies the message when
 * the flow can't be saved.
 */
import { Plus, Trash2 } from 'lucide-react'
import { type ChangeEvent, useState } from 'react'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { compactBtnCls, iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { textOf, toLatinDigits } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import type { RequestActions, RequestTypeDraft } from '../answers'
import { MAX_REQUEST_STAGES, validateRequestFlow } from '../drafts'
import { departmentLabel, requestTypeLabel } from '../texts'
import { REQUEST_DEPARTMENTS, REQUEST_TARGET_MODULES, type RequestStage } from '../workflow'
import { requestTypesText } from './texts'

/** A stage while it is edited: its time as it is typed. */
interface StageEntry extends Omit<RequestStage, 'sla_hours'> {
  /**
   * Made afresh for each editing session and independent of the stage's `key`, which can be edited
   * and may be empty or repeated for a while. React and `changeStage` both go by this id, so a row
   * keeps its input focus while its key is being typed.
   */
  id: string
  /**
   * Text, so that an empty or half-typed value can stay in the field; `validateRequestFlow` judges
   * it and supplies the stages for saving.
   */
  sla_hours: string
}

/**
 * Takes the hours out of the stage first, so that the typed text replaces the stored value while
 * the other fields are copied as they are.
 */
const entryOf = ({ sla_hours, ...stage }: RequestStage): StageEntry => ({
  ...stage,
  id: uid(),
  sla_hours: textOf(sla_hours),
})

/**
 * Used by the headings and by each row, so the columns line up: department, Arabic name, English
 * name, hours, key. On a phone there are two columns; the department spans both and the other four
 * fields pair up below it.
 */
const STAGE_GRID = 'grid grid-cols-2 gap-2 md:grid-cols-[1fr_1.1fr_1.1fr_5rem_7.5rem]'

interface RequestTypeEditorProps {
  type: RequestTypeDraft
  onSave: RequestActions['saveType']
}

/** A kind of request with the departments that approve it, one after the other. */
export function RequestTypeEditor({ type, onSave }: RequestTypeEditorProps) {
  const { lang } = useLanguage()
  // The prop only gives the starting value. A different `type` passed to an editor that is already
  // mounted wouldn't show; it has to be mounted anew.
  const [draft, setDraft] = useState(type)
  // From here on this list is the current one, and `draft.stages` stays as it was on opening. The
  // function form keeps `entryOf` from making new ids on each render.
  const [stages, setStages] = useState(() => type.stages.map(entryOf))

  const text = (key: Parameters<typeof requestTypesText>[1]) => requestTypesText(lang, key)
  // Merges into the current state, not the rendered one, so two changes in a row don't undo each
  // other.
  const change = (changes: Partial<RequestTypeDraft>) => setDraft(current => ({ ...current, ...changes }))
  const changeStage = (id: string, changes: Partial<StageEntry>) =>
    setStages(current => current.map(stage => (stage.id === id ? { ...stage, ...changes } : stage)))
  // Gives null for a flow that can be saved, otherwise the message to show. The message about
  // hours appears only if each error ends in '_sla'; when a wrong time comes together with another
  // fault, the general message about the flow is shown.
  function fault(): string | null {
    const { ok, errors } = validateRequestFlow(stages)
    return ok ? null : text(errors.every(error => error.endsWith('_sla')) ? 'sla_invalid' : 'flow_invalid')
  }
  // With two stages in the list the new one starts with the key 's3'. It begins as a finance stage
  // with empty labels, which `stageLabel` shows under the department's name.
  const addStage = () =>
    setStages([...stages, entryOf({ key: `s${stages.length + 1}`, department: 'finance', label_ar: '', label_en: '' })])

  // `fault` and `onSave` both read the stages as they are at that render, so what is checked is
  // what is saved. The code field is there only while the type has no id. A lone stage gets no
  // `onRemove`, which keeps at least one in the list, and adding stops at `MAX_REQUEST_STAGES`.
  return (
    <div data-testid="req-type-editor">
      <Form
        id="req-type"
        recordName={requestTypeLabel(lang, draft)}
        check={fault}
        onSave={() => onSave({ ...draft, stages: validateRequestFlow(stages).stages })}
        saveLabel={text('save_flow')}
      >
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={text('type_name_ar')}>
            <input
              required
              dir="rtl"
              data-testid="req-type-name-ar"
              value={draft.name_ar}
              onChange={({ target }) => change({ name_ar: target.value })}
              className={inputCls}
            />
          </FieldLabel>
          <FieldLabel label={text('type_name_en')}>
            <input
              required
              dir="ltr"
              data-testid="req-type-name-en"
              value={draft.name_en}
              onChange={({ target }) => change({ name_en: target.value })}
              className={inputCls}
            />
          </FieldLabel>
          {/* Requests name their type by its code for good. */}
          {!type.id && (
            <FieldLabel label={text('type_code')}>
              <input
                required
                dir="ltr"
                pattern="[a-z0-9_]{2,40}"
                title={text('type_code_form')}
                data-testid="req-type-code"
                value={draft.code}
                onChange={({ target }) => change({ code: target.value.toLowerCase() })}
                className={inputCls}
              />
            </FieldLabel>
          )}
          <FieldLabel label={text('module_target')}>
            <select
              data-testid="req-type-module"
              value={draft.target_module}
              onChange={({ target }) =>
                change({ target_module: REQUEST_TARGET_MODULES.find(module => module === target.value) ?? 'none' })
              }
              className={inputCls}
            >
              {REQUEST_TARGET_MODULES.map(module => (
                <option key={module} value={module}>
                  {text(module)}
                </option>
              ))}
            </select>
          </FieldLabel>
        </div>

        {/* On a phone each field says itself what it is for. */}
        <div
          aria-hidden
          className={`${STAGE_GRID} mb-1 ps-9 pe-12 font-medium text-slate-600 text-xs leading-5 max-md:hidden!`}
        >
          {[
            text('stage_dept'),
            `${text('stage_label')} (ar)`,
            `${text('stage_label')} (en)`,
            text('sla_hours'),
            text('stage_key'),
          ].map(heading => (
            <span key={heading}>{heading}</span>
          ))}
        </div>
        <ol className="grid gap-2">
          {stages.map((stage, at) => (
            <StageRow
              key={stage.id}
              stage={stage}
              at={at}
              onChange={changes => changeStage(stage.id, changes)}
              onRemove={stages.length > 1 ? () => setStages(stages.filter(one => one !== stage)) : undefined}
            />
          ))}
        </ol>
        <div className="mt-3 flex flex-wrap items-center gap-x-6 gap-y-2">
          <button
            type="button"
            data-testid="req-type-add-stage"
            disabled={stages.length >= MAX_REQUEST_STAGES}
            onClick={addStage}
            className={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            <Plus aria-hidden className="size-4" />
            {text('add_stage')}
          </button>
          <CheckField
            testId="req-type-active"
            label={text('type_active')}
            checked={draft.active}
            onChange={active => change({ active })}
          />
        </div>
        <p className="mt-1 text-slate-500 text-xs leading-5">{text('sla_hint')}</p>
      </Form>
    </div>
  )
}

interface StageRowProps {
  stage: StageEntry
  /**
   * Position from 0. People see it plus one, but the test ids use it as it is: the row numbered 1
   * has 'req-stage-0-key'.
   */
  at: number
  /**
   * Passes just the fields that changed; the editor merges them into the stage.
   */
  onChange: (changes: Partial<StageEntry>) => void
  /** None for the last one that is left. */
  onRemove?: () => void
}

/**
 * Keeps no state of its own: it shows the stage it is given and reports each keystroke upwards.
 * Without `onRemove` the remove button stays in place but is disabled, so the row keeps its width.
 */
function StageRow({ stage, at, onChange, onRemove }: StageRowProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof requestTypesText>[1]) => requestTypesText(lang, key)
  // Gives the four text inputs what they have in common. The spread has to come before an input's
  // own attributes, since the later attribute wins in JSX.
  const bind = (key: 'key' | 'label_ar' | 'label_en' | 'sla_hours', label: string) => ({
    'data-testid': `req-stage-${at}-${key}`,
    'aria-label': `${at + 1}. ${label}`,
    placeholder: label,
    title: label,
    value: stage[key],
    // On a desk the headings say it.
    className: `${inputCls} md:placeholder:text-transparent`,
    // Stores the text as typed, which suits the two labels. The hours and the key put their own
    // `onChange` after the spread, to convert digits or to lower the case: 'Dept' is stored as
    // 'dept'.
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => onChange({ [key]: target.value }),
  })
  return (
    <li className="flex items-start gap-2 rounded-lg border border-slate-200 bg-slate-50 p-2">
      <span className="w-5 shrink-0 pt-2 text-center font-semibold text-slate-600 text-sm">{at + 1}</span>
      <div className={`${STAGE_GRID} min-w-0 grow`}>
        <select
          data-testid={`req-stage-${at}-department`}
          aria-label={`${at + 1}. ${text('stage_dept')}`}
          title={text('stage_dept')}
          value={stage.department}
          onChange={({ target }) =>
            onChange({ department: REQUEST_DEPARTMENTS.find(department => department === target.value) })
          }
          className={`${inputCls} max-md:col-span-2`}
        >
          {REQUEST_DEPARTMENTS.map(department => (
            <option key={department} value={department}>
              {departmentLabel(lang, department)}
            </option>
          ))}
        </select>
        <input {...bind('label_ar', `${text('stage_label')} (ar)`)} dir="rtl" maxLength={60} />
        <input {...bind('label_en', `${text('stage_label')} (en)`)} dir="ltr" maxLength={60} />
        <input
          {...bind('sla_hours', text('sla_hours'))}
          dir="ltr"
          inputMode="numeric"
          onChange={({ target }) => onChange({ sla_hours: toLatinDigits(target.value) })}
        />
        <input
          {...bind('key', text('stage_key'))}
          dir="ltr"
          onChange={({ target }) => onChange({ key: target.value.toLowerCase() })}
        />
      </div>
      <button
        type="button"
        data-testid={`req-stage-${at}-remove`}
        aria-label={`${text('remove_stage')} ${at + 1}`}
        title={text('remove_stage')}
        disabled={!onRemove}
        onClick={onRemove}
        className={`${iconBtnCls} mt-0.5`}
      >
        <Trash2 aria-hidden className="size-4" />
      </button>
    </li>
  )
}
