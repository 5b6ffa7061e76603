/*
 * Collects what is typed about a project and hands it over as a record. The entry is held as one
 * object of form values, begun either from the project to correct or from a fresh form based on
 * the existing projects. Every field writes its own part through enter. On saving, projectIssues
 * supplies the error texts from the entry as typed, and projectOf turns the entry into the record
 * for onSave. Cost centres come from a shared table and are narrowed to those this project may
 * take.
 */
import { type ReactNode, useMemo, useState } from 'react'
import type { Project } from '../foundation/backend/schema'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { AmountInput } from '../foundation/forms/AmountInput'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { Form } from '../foundation/forms/Form'
import { DateInput } from '../foundation/forms/fields'
import { inputCls } from '../foundation/kit/theme'
import { ColleagueInput } from '../foundation/records/ColleagueInput'
import { diffDays } from '../foundation/text/dates'
import { fillCounts } from '../foundation/text/fillCounts'
import { useLanguage } from '../foundation/text/language'
import { newProjectForm, type ProjectEntry, projectEntry, projectIssues, projectOf } from './projectRecord'
import { projectFormText } from './texts'

interface ProjectFormProps {
  /**
   * All projects and not just the one at hand: a new form is begun from them, their cost centres
   * count as taken, and the check compares the entry with them.
   */
  projects: Project[]
  /** The one that is corrected; none begins a project. */
  project?: Project
  /** Something is booked on its cost centre, which therefore stays. */
  centreBooked?: boolean
  /**
   * Gets the converted record and not the raw entry. What it resolves to is passed on to Form.
   */
  onSave: (project: ReturnType<typeof projectOf>) => Promise<unknown>
}

/** Begins a project, and corrects it while it runs. */
export function ProjectForm({ projects, project, centreBooked = false, onSave }: ProjectFormProps) {
  const { lang } = useLanguage()
  // Limits the keys to those projectFormText knows, so a misspelt label does not compile.
  const text = (key: Parameters<typeof projectFormText>[1]) => projectFormText(lang, key)
  const { rows: costCenters } = useSharedTable('cost_centers')
  // Worked out once, when the form mounts. Projects that arrive later don't overwrite what has
  // been typed, and correcting another project needs a newly mounted form.
  const [entry, setEntry] = useState(() => (project ? projectEntry(project) : newProjectForm(projects)))
  // Merges into the latest entry and not the one of this render, so two changes in quick
  // succession don't undo each other.
  const enter = (changes: Partial<ProjectEntry>) => setEntry(before => ({ ...before, ...changes }))

  // A centre may belong to one project, so the choice leaves out those in use and the closed ones.
  const freeCentres = useMemo(() => {
    // Covers every project whatever its status, so a completed project keeps its centre too.
    // Projects without a centre add an empty value, which matches no centre's id.
    const taken = new Set(projects.map(({ cost_center_id }) => cost_center_id))
    // Undefined for a new project, which then has no exception below.
    const own = project?.cost_center_id
    // The project's own centre comes first in the test, because it is in the taken set itself and
    // may be closed by now. Without that the select would have no option for its present value.
    // Say A is its own and closed, B is open but used by another project, C is open and free, and
    // D is closed: A and C remain.
    return costCenters.filter(({ id, status }) => id === own || (status !== 'closed' && !taken.has(id)))
  }, [projects, project, costCenters])

  // Kept as the text the date fields give, with an empty one for a date that is not set.
  const { start_date: start, end_date: end } = entry
  // Both the first and the last day count: 1 to 10 March differ by 9 and give 10, and a single day
  // gives 1. A missing date or an end before the start gives null, and the section then shows its
  // usual hint. The text comparison follows the calendar because the year comes first, then month
  // and day.
  const days = start && end && end >= start ? diffDays(start, end) + 1 : null

  // The check returns one line of translated errors, joined with the comma of the language, and an
  // empty text when there are none. The code is put in capitals while it is typed, so the check
  // and the record see the same spelling. A centre with bookings is locked and its hint changes to
  // the one for that case. The closing note appears for a new project only.
  return (
    <Form
      id="prj"
      recordName={entry.name}
      check={() =>
        projectIssues(entry, projects, project?.id)
          .errors.map(text)
          .join(lang === 'ar' ? '، ' : ', ')
      }
      onSave={() => onSave(projectOf(entry))}
    >
      <Section title={text('details')} hint={text('details_hint')}>
        <FieldLabel label={text('code')} hint={text('code_hint')}>
          <input
            required
            dir="ltr"
            data-testid="prj-code"
            value={entry.code}
            onChange={({ target }) => enter({ code: target.value.toUpperCase() })}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={text('name')} hint={text('name_hint')}>
          <input
            required
            data-testid="prj-name"
            placeholder={text('name_example')}
            value={entry.name}
            onChange={({ target }) => enter({ name: target.value })}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={text('customer')} hint={text('customer_hint')}>
          <input
            data-testid="prj-customer"
            value={entry.customer_name}
            onChange={({ target }) => enter({ customer_name: target.value })}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={text('manager')} hint={text('manager_hint')}>
          <ColleagueInput
            data-testid="prj-manager"
            value={entry.manager_name}
            onText={manager_name => enter({ manager_name })}
          />
        </FieldLabel>
        <FieldLabel label={text('notes')} hint={text('notes_hint')} className="sm:col-span-2">
          <textarea
            rows={3}
            data-testid="prj-notes"
            value={entry.notes}
            onChange={({ target }) => enter({ notes: target.value })}
            className={inputCls}
          />
        </FieldLabel>
      </Section>

      <Section title={text('financials')} hint={text('financials_hint')}>
        <FieldLabel label={text('budget')} hint={text('budget_hint')}>
          <AmountInput
            data-testid="prj-budget-amount"
            placeholder="0.00"
            value={entry.budget_amount}
            onText={budget_amount => enter({ budget_amount })}
          />
        </FieldLabel>
        <FieldLabel label={text('contract')} hint={text('contract_hint')}>
          <AmountInput
            data-testid="prj-contract"
            placeholder="0.00"
            value={entry.contract_value}
            onText={contract_value => enter({ contract_value })}
          />
        </FieldLabel>
        <FieldLabel
          label={text('centre')}
          hint={text(centreBooked ? 'centre_booked' : 'centre_hint')}
          className="sm:col-span-2"
        >
          <select
            data-testid="prj-centre"
            value={entry.cost_center_id}
            disabled={centreBooked}
            onChange={({ target }) => enter({ cost_center_id: target.value })}
            className={inputCls}
          >
            <option value="">{text('unlinked')}</option>
            {freeCentres.map(({ id, code, name }) => (
              <option key={id} value={id}>
                {[code, name].filter(Boolean).join(' · ')}
              </option>
            ))}
          </select>
        </FieldLabel>
      </Section>

      <Section title={text('schedule')} hint={days ? fillCounts(text('duration'), { n: days }) : text('schedule_hint')}>
        <FieldLabel label={text('start')} hint={text('start_hint')}>
          <DateInput
            data-testid="prj-start"
            value={start}
            onChange={({ target }) => enter({ start_date: target.value })}
          />
        </FieldLabel>
        <FieldLabel label={text('end')} hint={text('end_hint')}>
          <DateInput data-testid="prj-end" value={end} onChange={({ target }) => enter({ end_date: target.value })} />
        </FieldLabel>
      </Section>
      {!project && <p className="text-slate-600 text-sm">{text('after')}</p>}
    </Form>
  )
}

/**
 * Groups fields under a legend with a hint. The fields stand in two columns from the small
 * breakpoint up, and a field with sm:col-span-2 takes the whole width there.
 */
const Section = ({ title, hint, children }: { title: string; hint: string; children: ReactNode }) => (
  <fieldset className="mb-2">
    <legend className="font-semibold text-slate-900">{title}</legend>
    <p className="mt-0.5 mb-3 text-slate-600 text-sm">{hint}</p>
    <div className="grid gap-x-4 sm:grid-cols-2">{children}</div>
  </fieldset>
)
