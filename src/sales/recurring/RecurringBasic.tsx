/*
 * Shows the recurring templates with what is due worked out from each schedule, and lets the user
 * issue it. The derived rows feed the banner, the figures and the row actions alike, so these
 * agree with each other. Issuing and saving go through the functions of recurringSteps, while
 * pausing, resuming and deleting write to the templates table directly. One issuing flag is shared
 * by the banner and the row buttons, because both start the same work.
 */
import { CalendarClock, FileText, TrendingUp } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Customer } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import { type People, personOf } from '../../foundation/records/peopleFinder'
import { invoiceTotals } from '../../foundation/tax/invoiceMaths'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import type { Items } from '../../inventory/itemSearch'
import { catchUpQuestion } from './catchUpQuestion'
import { DueNotice } from './DueNotice'
import { MANAGED_ERROR_TEXT, PAYMENT_METHOD_OPTIONS, RECURRING_MIGRATION, TEMPLATE_STATUS_TEXT } from './labels'
import { templateText } from './managerTexts'
import { issueDueRunsBasic, saveBasicTemplate } from './recurringSteps'
import type { RecurringTables } from './recurringTables'
import { dueRuns, MONTHLY_FACTORS, nextRunDate, templateStatus } from './schedule'
import { validateRecurringTemplate } from './templateChecks'
import { basicColumns, type ListedTemplate } from './templateColumns'
import { templateFields } from './templateFields'
import { useCentreField } from './useCentreField'

/**
 * Both the basic and the managed screen take these props. The manager builds them once, after
 * filling in its defaults.
 */
export interface RecurringScreenProps {
  tables: RecurringTables
  customers: People<Customer>
  items: Items
  today: string
  /** Who works. */
  user: string
  /**
   * When false, the banner still tells what is due but gets no issue handler, and the rows lose
   * their actions, editing and pausing included.
   */
  canIssue: boolean
}

/**
 * These are the states the status filter offers on this screen. The managed one also knows stopped
 * templates.
 */
const { due, scheduled, paused, finished } = TEMPLATE_STATUS_TEXT

/** The templates where nothing but the invoices themselves is there: somebody issues what is due. */
export function RecurringBasic({ tables, customers, items, today, user, canIssue }: RecurringScreenProps) {
  const { lang } = useLanguage()
  const centreField = useCentreField()
  const [issuing, setIssuing] = useState(false)
  const { templates, exists } = tables

  // The total is worked out here from the lines and the discount, and due is a number of runs, not
  // a yes or no. Both the rows and the day are dependencies, since a template can fall due without
  // being changed.
  const rows = useMemo(
    () =>
      templates.rows.map(template => ({
        ...template,
        state: templateStatus(template, today),
        next: nextRunDate(template),
        invoice_total: invoiceTotals(template.items, template.discount_type, template.discount_value).total,
        due: dueRuns(template, today).length,
      })),
    [templates.rows, today],
  )
  // The stored flag alone is not enough: a template can still be switched on after its schedule
  // has finished.
  const active = rows.filter(({ active, state }) => active && state !== 'finished')
  const dueTemplates = rows.filter(template => template.due > 0)
  // Counts invoices rather than templates. A monthly template that started two months ago has 3
  // runs due, so together with one that starts today the sum is 4.
  const dueCount = dueTemplates.reduce((sum, template) => sum + template.due, 0)
  // Each total is for one period of its own frequency, so the factor brings it to a month before
  // adding. Paused and finished templates are left out by the filter above, but those that have
  // not started yet count.
  const revenue = active.reduce((sum, row) => sum + row.invoice_total * MONTHLY_FACTORS[row.frequency], 0)

  const columns = useMemo(() => basicColumns(lang), [lang])
  // An end date and a maximum count are labelled optional here, and the payment method can be
  // chosen. The managed form asks about a missing end instead and has no payment field.
  const fields = useMemo(
    () =>
      templateFields({
        customers,
        items,
        today,
        end: { ar: 'تاريخ الانتهاء (اختياري)', en: 'End date (optional)' },
        max: { ar: 'أقصى عدد فواتير (اختياري)', en: 'Max invoices (optional)' },
        own: [
          ...centreField,
          {
            key: 'payment_method',
            label: { ar: 'طريقة الدفع', en: 'Payment' },
            type: 'select',
            required: true,
            options: PAYMENT_METHOD_OPTIONS,
            default: 'credit',
          },
        ],
      }),
    [customers, items, centreField, today],
  )

  // The flag goes up before the first request and comes down after the last, so neither the banner
  // nor a row can start the same runs again in between. The chosen rows are those of the click,
  // not of a later refresh.
  async function issue(chosen: ListedTemplate[]) {
    setIssuing(true)
    await issueDueRunsBasic(chosen, user)
    setIssuing(false)
  }
  // Pausing and resuming only flip the stored flag. The schedule and the count of runs done stay
  // as they are.
  const activate = (template: ListedTemplate, active: boolean) => templates.updateRow(template.id, { active })

  return (
    <CrudListScreen<(typeof rows)[number], (typeof fields)[number]>
      id="recurring"
      title={{ ar: 'الفواتير المتكررة', en: 'Recurring invoices' }}
      subtitle={{
        ar: 'للعميل الذي تفوتر له بنفس المبلغ كل فترة (إيجار، صيانة، اشتراك): اضبط القالب مرة واحدة ثم أصدر الفواتير المستحقة بضغطة.',
        en: 'For a customer billed the same way every period (rent, maintenance, subscription): set the template once, then issue what is due in one click.',
      }}
      newLabel={{ ar: 'قالب جديد', en: 'New template' }}
      notEnabled={exists === false}
      sqlFile={RECURRING_MIGRATION}
      rows={rows}
      {...listState(templates)}
      banner={
        dueCount > 0 && (
          <DueNotice
            text={fillCounts(templateText(lang, 'runs_due'), { n: formatInt(dueCount) })}
            issueLabel={templateText(lang, 'issue_all')}
            issuing={issuing}
            question={catchUpQuestion(dueTemplates, today, lang)}
            onIssue={canIssue ? () => issue(dueTemplates) : undefined}
          />
        )
      }
      kpis={[
        { icon: FileText, label: templateText(lang, 'active_templates'), value: formatInt(active.length) },
        { icon: CalendarClock, label: templateText(lang, 'due_now'), value: formatInt(dueCount), warn: dueCount > 0 },
        { icon: TrendingUp, label: templateText(lang, 'monthly_revenue'), value: SAR(revenue) },
      ]}
      columns={columns}
      fields={fields}
      validate={values => {
        // The check returns the key of a fault, which is turned into its text. Without a fault the
        // empty result is passed on as it is, and the form may be saved.
        const fault = validateRecurringTemplate(values)
        return fault && MANAGED_ERROR_TEXT[fault]
      }}
      onSave={async (record, editing) =>
        saveBasicTemplate(record, await personOf(customers, record.customer_id), user, editing)
      }
      onDelete={template => templates.deleteRow(template.id)}
      canDelete={({ runs_done }) => !runs_done}
      rowActions={
        canIssue
          ? [
              {
                key: 'run',
                label: { ar: 'إصدار المستحق', en: 'Issue due' },
                // Locks this button on all rows, not just on the one being issued.
                disabled: () => issuing,
                show: template => template.due > 0,
                // False means that nothing needs asking, so a single invoice for today is issued
                // at once. Several invoices of the past raise the question first.
                asks: template => catchUpQuestion([template], today, lang) ?? false,
                onClick: template => issue([template]),
              },
              {
                key: 'pause',
                label: { ar: 'إيقاف', en: 'Pause' },
                // A finished template has no further run that a pause could hold back.
                show: ({ active, state }) => active && state !== 'finished',
                onClick: template => activate(template, false),
              },
              {
                key: 'resume',
                label: { ar: 'استئناف', en: 'Resume' },
                // Looks at the flag alone, so a template that was switched off can be switched on
                // again whatever its schedule says.
                show: ({ active }) => !active,
                onClick: template => activate(template, true),
              },
              EDIT_ACTION,
            ]
          : []
      }
      searchKeys={['title', 'customer_name']}
      statusKey="state"
      statusOptions={optionsOf({ due, scheduled, paused, finished })}
      exportName="recurring-invoices"
    />
  )
}
