/*
 * Lists the events recorded about employees' phones, filtered by employee and by kind of event.
 * The two choices are sent as arguments of the `device_log` procedure, so the filtering is part of
 * the question and not done on rows already here. The log has employee ids only; the names come
 * from the shared table of employees and are joined in while the columns are built.
 */
import { useMemo, useState } from 'react'
import type { Procedures } from '../foundation/backend/schema'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { useFigures } from '../foundation/backend/useFigures'
import { inputCls } from '../foundation/kit/theme'
import { ListPage } from '../foundation/lists/ListPage'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { ReportTable } from '../foundation/lists/table/ReportTable'
import { reportText } from '../foundation/lists/texts'
import { PersonInput } from '../foundation/records/PersonInput'
import { riyadhTimestamp } from '../foundation/text/dates'
import { type Lang, useLanguage } from '../foundation/text/language'
import { DEVICE_EVENTS, deviceEventDetails } from './deviceEvents'
import { agentName } from './deviceRows'
import { phoneText } from './texts'

/**
 * One row of the procedure's answer, derived from the schema so that the columns follow its
 * fields.
 */
type Entry = Procedures['device_log']['Returns'][number]

/** What happened to the phones, the newest first. Nobody changes it. */
export function DeviceAuditLog() {
  const { lang, t } = useLanguage()
  // All employees are kept, also inactive ones, because old entries may concern people who have
  // left.
  const { rows: employees } = useSharedTable('employees')
  const [employee, setEmployee] = useState('')
  const [event, setEvent] = useState('')
  // In both fields an empty string stands for no choice, and it is sent as null.
  const { figures, failed, retry } = useFigures('device_log', { p_employee: employee || null, p_event: event || null })
  // A map, so that naming the employee of each row doesn't search the whole list again.
  const names = useMemo(() => new Map(employees.map(({ id, name }) => [id, name])), [employees])
  const columns = useMemo(() => logColumns(lang, names), [lang, names])
  // Retry is offered only while there is nothing to show; a later failure leaves the entries in
  // place. The text for an empty table has three cases: no answer yet, nothing that matches a
  // chosen filter, and a log that is really empty.
  return (
    <div data-testid="mob-audit">
      <ListPage id="mob-audit" title={phoneText(lang, 'audit')} onRetry={failed && !figures ? retry : undefined}>
        <ReportTable
          id="mobaudit"
          title={phoneText(lang, 'audit')}
          exportName="mobile-device-audit"
          empty={
            !figures ? t('ss_loading') : employee || event ? reportText(lang, 'no_match') : phoneText(lang, 'empty_log')
          }
          index
          columns={columns}
          rows={figures ?? NO_ENTRIES}
          filters={[
            [phoneText(lang, 'employee'), names.get(employee)],
            [phoneText(lang, 'event'), Object.entries(DEVICE_EVENTS).find(([key]) => key === event)?.[1][lang]],
          ]}
          toolbar={
            <>
              <PersonInput
                kind="employee"
                among={employees}
                data-testid="mob-audit-emp"
                aria-label={phoneText(lang, 'employee')}
                placeholder={phoneText(lang, 'all_emps')}
                value={employee}
                onChoose={setEmployee}
                className={`${inputCls} sm:w-56`}
              />
              <select
                data-testid="mob-audit-ev"
                aria-label={phoneText(lang, 'event')}
                value={event}
                onChange={({ target }) => setEvent(target.value)}
                className={`${inputCls} sm:w-56`}
              >
                <option value="">{phoneText(lang, 'all_events')}</option>
                {Object.entries(DEVICE_EVENTS).map(([key, name]) => (
                  <option key={key} value={key}>
                    {name[lang]}
                  </option>
                ))}
              </select>
            </>
          }
        />
      </ListPage>
    </div>
  )
}

/**
 * One lasting array, so `rows` keeps its identity while the answer is awaited. A literal `[]` in
 * the markup would be a new one at each render.
 */
const NO_ENTRIES: Entry[] = []

/**
 * Depends on the language and on the names, and so is built again when either changes: entries
 * that arrived before the employees get their names then.
 */
const logColumns = (lang: Lang, names: Map<string, string>): ReportColumn<Entry>[] => [
  {
    key: 'created_at',
    label: phoneText(lang, 'when'),
    ltr: true,
    card: 'plain',
    // Sixteen characters keep the date, the hour and the minute of a text like YYYY-MM-DD
    // HH:MM:SS: ten, a separator and five.
    text: ({ created_at }) => riyadhTimestamp(created_at).slice(0, 16),
  },
  {
    key: 'employee_id',
    label: phoneText(lang, 'employee'),
    strong: true,
    // Somebody who isn't in the table is shown by the bare id, and an entry without an employee
    // stays empty.
    text: ({ employee_id }) => names.get(employee_id ?? '') ?? employee_id,
  },
  { key: 'event', label: phoneText(lang, 'event'), text: ({ event }) => DEVICE_EVENTS[event][lang] },
  { key: 'actor_label', label: phoneText(lang, 'by') },
  { key: 'details', label: phoneText(lang, 'details'), text: entry => deviceEventDetails(entry, lang) },
  { key: 'ip', label: phoneText(lang, 'ip'), ltr: true, card: 'none' },
  {
    key: 'user_agent',
    label: phoneText(lang, 'agent'),
    ltr: true,
    card: 'none',
    // Shortened by the same function as the device column of `DevicesPanel`, so a phone reads
    // alike in both.
    text: ({ user_agent }) => agentName(user_agent),
  },
]
