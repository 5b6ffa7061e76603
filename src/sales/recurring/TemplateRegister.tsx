/*
 * Lists the managed templates and offers for each the actions that its status allows. The rows are
 * the stored templates plus a derived state, next run and total, and that state drives the banner,
 * the figures, the filter and part of the actions. Issuing, reviewing and saving call the steps
 * directly, while pause, resume, stop, auto and remind are handed up through onAsk, because they
 * need answers first. Deleting goes to the table itself and then announces the change through
 * afterRecurringChange.
 */
import { CalendarClock, FileText, Zap } from 'lucide-react'
import { useMemo, useState } from 'react'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { type CrudRowAction, EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import { personOf } from '../../foundation/records/peopleFinder'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, num } from '../../foundation/text/numbers'
import { catchUpQuestion } from './catchUpQuestion'
import { DueNotice } from './DueNotice'
import { MANAGED_ERROR_TEXT, MANAGED_STATUS_TEXT } from './labels'
import { templateText } from './managerTexts'
import type { RecurringScreenProps } from './RecurringBasic'
import type { RecurringSteps, TemplateAction } from './recurringSteps'
import { afterRecurringChange } from './recurringTables'
import { managedNextRun, managedStatus, scheduleCursor } from './schedule'
import { isAutoIssuing, needsReview, validateManagedTemplate, validateRecurringTemplate } from './templateChecks'
import { type ListedTemplate, managedColumns } from './templateColumns'
import { templateFields } from './templateFields'
import { useCentreField } from './useCentreField'

/**
 * The user is left out because the steps were made for that user and already carry the name.
 */
interface TemplateRegisterProps extends Omit<RecurringScreenProps, 'user'> {
  steps: RecurringSteps
  /** Asks what an action needs, and does it. */
  onAsk: (request: Pick<TemplateAction, 'kind' | 'row'>) => void
}

/**
 * The added field lives in the form alone. It is filled from the boolean open_ended for each row,
 * and turned back into it for checking and for saving.
 */
interface ManagedTemplate extends ListedTemplate {
  /** How the form asks whether a template has no end on purpose. */
  open_ended_ui: 'yes' | 'no'
}

/**
 * "No" is the default, so a new template without an end date or a maximum count is refused until
 * somebody says that it is meant to run on.
 */
const OPEN_ENDED_OPTIONS = optionsOf({
  no: { ar: 'لا — يجب تحديد نهاية', en: 'No — an end is required' },
  yes: { ar: 'نعم — يستمر حتى أوقفه يدويًا', en: 'Yes — runs until I stop it' },
})
const { due, scheduled, paused, stopped, finished } = MANAGED_STATUS_TEXT

/** The managed templates, and what can be done with each. */
export function TemplateRegister(props: TemplateRegisterProps) {
  const { tables, customers, items, today, canIssue, steps, onAsk } = props
  const { lang } = useLanguage()
  const centreField = useCentreField()
  // Shared by the banner and the run button of each row, since both issue the same invoices.
  const [issuing, setIssuing] = useState(false)
  // The runs may not be known yet. Deleting needs a definite answer that none belongs to the
  // template, so until then it is not offered.
  const { templates, runs } = tables

  // Unlike on the basic screen, the amount is the stored total and is not added up from the lines.
  // A stopped template gets no next run, whatever its schedule would give.
  const rows = useMemo(
    () =>
      templates.rows.map(
        (template): ManagedTemplate => ({
          ...template,
          state: managedStatus(template, today),
          next: template.status === 'stopped' ? null : managedNextRun(template),
          invoice_total: num(template.total),
          open_ended_ui: template.open_ended ? 'yes' : 'no',
        }),
      ),
    [templates.rows, today],
  )
  // Counts templates, not invoices: one that is three monthly runs behind counts once here, where
  // the basic screen would count 3.
  const dueTemplates = rows.filter(({ state }) => state === 'due')
  // Whoever can issue sees the number in the banner, and everybody else, or a list with nothing
  // due, gets it as a figure instead. So it does not appear twice.
  const tellsDue = canIssue && dueTemplates.length > 0
  // Paused templates count as live, because they can still be resumed.
  const live = rows.filter(({ state }) => state !== 'stopped' && state !== 'finished')

  const columns = useMemo(() => managedColumns(lang), [lang])
  const fields = useMemo(
    () =>
      templateFields({
        customers,
        items,
        today,
        end: { ar: 'تاريخ الانتهاء', en: 'End date' },
        max: { ar: 'أقصى عدد فواتير', en: 'Max invoices' },
        own: [
          ...centreField,
          {
            key: 'open_ended_ui',
            type: 'select',
            options: OPEN_ENDED_OPTIONS,
            default: 'no',
            stored: false,
            label: { ar: 'إن لم تحدد نهاية: هل هو مفتوح عمدًا؟', en: 'With no end set: open-ended on purpose?' },
          },
          {
            key: 'notify_days',
            type: 'number',
            default: 3,
            label: { ar: 'نبّهني قبل الإصدار بـ (يوم)', en: 'Alert me before issue (days)' },
          },
        ],
      }),
    [customers, items, centreField, today],
  )

  // The flag spans the whole batch, so no button can send a template again while an earlier one is
  // still being issued.
  async function issue(chosen: ManagedTemplate[]) {
    setIssuing(true)
    await steps.issueNowManaged(chosen)
    setIssuing(false)
  }

  const isStopped = ({ status }: ManagedTemplate) => status === 'stopped'
  // Builds an action that changes nothing by itself: the click passes kind and row up, and the
  // dialog carries it out once confirmed. The kind serves as the key of the action too, so each
  // kind can appear once per row.
  const ask = (
    kind: TemplateAction['kind'],
    label: CrudRowAction<ManagedTemplate>['label'],
    show: (template: ManagedTemplate) => boolean,
  ): CrudRowAction<ManagedTemplate> => ({ key: kind, label, show, more: true, onClick: row => onAsk({ kind, row }) })

  // The conditions mix the stored status with the derived state. A template with status "active"
  // that has issued 1 of 1 invoices is finished: it loses the pause but can still be stopped or
  // switched to auto. For a stopped one, none of the actions remains.
  const rowActions: CrudRowAction<ManagedTemplate>[] = [
    {
      key: 'run',
      label: { ar: 'إصدار المستحق', en: 'Issue due' },
      // Holds for all rows while any batch is running.
      disabled: () => issuing,
      show: ({ state }) => state === 'due',
      // False lets the click issue at once. A question comes up when there are several invoices of
      // the past to catch up.
      asks: template => catchUpQuestion([template], today, lang) ?? false,
      onClick: template => issue([template]),
    },
    ask('pause', { ar: 'إيقاف مؤقت', en: 'Pause' }, ({ status, state }) => status === 'active' && state !== 'finished'),
    ask('resume', { ar: 'استئناف', en: 'Resume' }, ({ status }) => status === 'paused'),
    ask('stop', { ar: 'إنهاء نهائي', en: 'Stop for good' }, template => !isStopped(template)),
    ask(
      'auto',
      { ar: 'تفعيل التلقائي', en: 'Turn on auto' },
      template => !isStopped(template) && template.mode !== 'auto',
    ),
    ask(
      'remind',
      { ar: 'تحويل إلى تذكير', en: 'Switch to reminder' },
      template => !isStopped(template) && template.mode === 'auto',
    ),
    {
      key: 'review',
      label: { ar: 'راجعتُه', en: 'Reviewed' },
      more: true,
      show: template => !isStopped(template),
      onClick: steps.markTemplateReviewed,
    },
    { ...EDIT_ACTION, more: true, show: template => !isStopped(template) },
  ]

  // The first match wins, so the order ranks the colours: a stopped template is grey whatever else
  // holds, and one that issues automatically stays rose even when its review is overdue.
  function rowClass(template: ManagedTemplate) {
    if (isStopped(template)) return 'text-slate-500'
    if (isAutoIssuing(template)) return 'bg-rose-50'
    return needsReview(template, today) ? 'bg-amber-50' : undefined
  }

  return (
    <CrudListScreen<ManagedTemplate, (typeof fields)[number]>
      id="recurring"
      title={{ ar: 'الفواتير المتكررة', en: 'Recurring invoices' }}
      subtitle={{
        ar: 'قوالب تُصدر فواتير آجلة في مواعيدها. كل قالب له وضع (تذكير أو تلقائي)، وتاريخ نهاية، وإيقاف مؤقت أو نهائي، وكل حركة مسجّلة.',
        en: 'Templates that issue credit invoices on schedule. Each has a mode (reminder or automatic), an end, a pause or permanent stop, and every action is logged.',
      }}
      newLabel={{ ar: 'قالب جديد', en: 'New template' }}
      rows={rows}
      {...listState(templates)}
      banner={
        tellsDue && (
          <DueNotice
            text={fillCounts(templateText(lang, 'templates_due'), { n: formatInt(dueTemplates.length) })}
            issueLabel={templateText(lang, 'issue_due')}
            issuing={issuing}
            question={catchUpQuestion(dueTemplates, today, lang)}
            onIssue={() => issue(dueTemplates)}
          />
        )
      }
      kpis={[
        { icon: FileText, label: templateText(lang, 'live'), value: formatInt(live.length) },
        { icon: Zap, label: templateText(lang, 'auto'), value: formatInt(rows.filter(isAutoIssuing).length) },
        ...(tellsDue
          ? []
          : [{ icon: CalendarClock, label: templateText(lang, 'due'), value: formatInt(dueTemplates.length) }]),
      ]}
      columns={columns}
      fields={fields}
      validate={(values, editing) => {
        // The general check goes first, and the managed one runs only if it found nothing, so one
        // fault is told at a time. The form has no field for mode or payment method, so both are
        // supplied here: the mode of the edited template, or "remind" for a new one, and always
        // credit.
        const fault =
          validateRecurringTemplate(values) ??
          validateManagedTemplate({
            ...values,
            open_ended: values.open_ended_ui === 'yes',
            mode: editing?.mode ?? 'remind',
            payment_method: 'credit',
          })
        return fault && MANAGED_ERROR_TEXT[fault]
      }}
      onSave={async (record, editing, { open_ended_ui }) =>
        steps.saveManagedTemplate(
          { ...record, open_ended: open_ended_ui === 'yes' },
          await personOf(customers, record.customer_id),
          editing,
        )
      }
      onDelete={async template => {
        // The result is returned to the list as it came. The others are told of the change only
        // after a deletion that worked, and before the list gets its answer.
        const deleted = await templates.deleteRow(template.id)
        if (deleted) await afterRecurringChange()
        return deleted
      }}
      // Each cycle that was handled either failed or moved the template on.
      canDelete={template =>
        scheduleCursor(template) === 0 && runs?.every(({ template_id }) => template_id !== template.id) === true
      }
      rowActions={canIssue ? rowActions : []}
      rowClass={rowClass}
      searchKeys={['title', 'customer_name']}
      statusKey="state"
      statusOptions={optionsOf({ due, scheduled, paused, stopped, finished })}
      exportName="recurring-invoices"
    />
  )
}
