/*
 * Shows for each employee whether a phone is bound to the app, and starts what the office may do
 * about it. Two procedures and the shared employees table feed it: `buildDeviceRows` joins the
 * overview to the employees, and the fingerprints come separately. Most actions only set `asked`,
 * which opens `DeviceReasonForm`; issuing a code and withdrawing a stop call the server directly.
 * After a success both procedures are asked again, so the rows come from the server's answer and
 * aren't altered here.
 */
import { Link2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { useFigures } from '../foundation/backend/useFigures'
import { RecordButton } from '../foundation/forms/RecordButton'
import { StepButton } from '../foundation/forms/StepButton'
import { Badge } from '../foundation/kit/Badge'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { Notice } from '../foundation/kit/notices/Notice'
import { showToast } from '../foundation/kit/notices/toasts'
import { PopupMenu } from '../foundation/kit/PopupMenu'
import { AboutRecord, RecordName } from '../foundation/kit/presses/recordAround'
import { ScreenLoading } from '../foundation/kit/screens/ScreenLoading'
import { TwoLines } from '../foundation/kit/TwoLines'
import { compactBtnCls, menuItemCls, secondaryBtnCls } from '../foundation/kit/theme'
import { SearchBox } from '../foundation/lists/filters/SearchBox'
import { ListPage } from '../foundation/lists/ListPage'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { ReportTable } from '../foundation/lists/table/ReportTable'
import { reportText } from '../foundation/lists/texts'
import { StatusBadge } from '../foundation/records/statuses'
import { useStore } from '../foundation/store'
import { riyadhDate } from '../foundation/text/dates'
import { type Lang, useLanguage } from '../foundation/text/language'
import { ltr, withCodes } from '../foundation/text/ltr'
import { ActivationCodeDialog, type IssuedCode } from './ActivationCodeDialog'
import { AppLinkDialog } from './AppLinkDialog'
import { askDevices } from './askDevices'
import { type DeviceAction, DeviceReasonForm } from './DeviceReasonForm'
import {
  agentName,
  buildDeviceRows,
  DEVICE_STATES,
  type EmployeeDeviceRow,
  namedLike,
  STOP_REASONS,
} from './deviceRows'
import { PhonesNotRead } from './PhonesNotRead'
import { phoneText } from './texts'

/** Whose phone is bound to the app, and all that the office does about it. */
export function DevicesPanel() {
  const { lang } = useLanguage()
  // The tenant's id. The owner is recognised by having this same id as a user.
  const company = useStore(tenantContext, ({ id }) => id)
  // The screen can't do without this answer: it holds the devices and also what the user may do.
  const overview = useFigures('device_overview', {})
  // The screen works without this one. As long as it has no answer, the fingerprint column and the
  // reset are simply left out.
  const registered = useFigures('device_bio_overview', {})
  const employees = useSharedTable('employees')
  // Holds the action and the row it was pressed on; undefined keeps the dialog closed.
  const [asked, setAsked] = useState<{ action: DeviceAction; row: EmployeeDeviceRow }>()
  const [issued, setIssued] = useState<IssuedCode>()
  const [linking, setLinking] = useState(false)
  // The id of the employee whose code is being made, so only that row's button is disabled; empty
  // when none is.
  const [busy, setBusy] = useState('')
  const [query, setQuery] = useState('')

  const { figures } = overview
  /** Whose fingerprint is known; null as long as nobody can tell. */
  const fingers = useMemo(
    () => registered.figures && new Set(registered.figures.items.map(item => item.employee_id)),
    [registered.figures],
  )
  // The current time is taken when the employees or the figures change, not at each render, so
  // whatever depends on it is as of then.
  const rows = useMemo(
    () => (figures ? buildDeviceRows(employees.rows, figures, Date.now()) : []),
    [employees.rows, figures],
  )
  // Only the table is narrowed by the search. The dialogs and the banner work from the full lists.
  const shown = useMemo(() => namedLike(rows, query), [rows, query])
  const columns = useMemo(() => deviceColumns(lang, fingers), [lang, fingers])
  const text = (key: Parameters<typeof phoneText>[1]) => phoneText(lang, key)

  // Only a failure without earlier figures takes over the screen. If a later reading fails, the
  // rows already loaded stay. The hooks above have to remain above these early returns, since
  // React needs them called in the same order at each render.
  if (overview.error && !figures) return <PhonesNotRead id="mob" error={overview.error} onRetry={overview.retry} />
  // Waits for employees only while there are none yet, so reading them again doesn't blank the
  // screen.
  if (!figures || (employees.loading && employees.rows.length === 0)) return <ScreenLoading />
  const { can_manage, is_manager, me } = figures
  /** Nobody decides on the stop of his own phone. */
  const mayDecide = ({ id }: EmployeeDeviceRow) => is_manager && id !== me
  /** Two people stop a phone, unless the owner does. */
  const isOwnRequest = ({ stop }: EmployeeDeviceRow) => stop?.requested_by_id === me && me !== company

  // Both are asked, because an action such as `bio_reset` or `revoke` may change the fingerprints
  // as well as the device.
  const reload = () => {
    overview.retry()
    registered.retry()
  }
  async function issueCode({ id }: EmployeeDeviceRow) {
    setBusy(id)
    // `busy` is cleared as soon as the answer is here, with or without a code, so the button can
    // be pressed again after a failure.
    const code = await askDevices('device_hr_generate_code', { p_employee_id: id })
    setBusy('')
    if (!code) return
    // The answer is joined with the employee, whom the dialog needs for the name and for sending.
    // The reload follows so that the row behind the dialog shows its new state.
    setIssued({ ...code, employee: employees.rows.find(employee => employee.id === id) })
    reload()
  }
  // The code is held only in `issued`, so closing the dialog drops it from the panel.
  function closeCode() {
    setIssued(undefined)
    // The employee has typed it meanwhile.
    reload()
  }
  async function withdraw(p_request_id: string) {
    // Without a truthy answer there is neither a message nor a reload.
    if (!(await askDevices('device_stop_cancel', { p_request_id }))) return
    showToast(text('withdrawn'), 'success')
    reload()
  }

  /** What can be done about a phone beside a new code. */
  const actionsOf = (row: EmployeeDeviceRow): DeviceAction[] => {
    // Example: for a user with `can_manage` and an active phone whose fingerprint is known, with
    // no stop and `canGrant` false, the result is revoke, bio_reset, stop. While `fingers` is
    // null, `bio_reset` isn't offered. `lift` asks for a manager and not for `can_manage`, and he
    // can't lift the stop of his own phone.
    const { id, state, stop, canGrant } = row
    const possible: [DeviceAction, boolean][] = [
      ['revoke', can_manage && state === 'active'],
      ['bio_reset', can_manage && Boolean(fingers?.has(id))],
      ['stop', can_manage && !stop],
      ['grant', can_manage && canGrant],
      ['lift', mayDecide(row) && state === 'stopped'],
    ]
    // An empty array adds nothing to a flatMap, so the pairs marked false drop out and the order
    // above becomes the order of the menu.
    return possible.flatMap(([action, is]) => (is ? action : []))
  }
  // Pressing it only opens the reason dialog; nothing is sent yet. The banner uses it for
  // `approve` and `reject`, which aren't in the menu of a row.
  const button = (action: DeviceAction, row: EmployeeDeviceRow) => (
    <RecordButton key={action} testId={`mob-${action}-${row.id}`} onClick={() => setAsked({ action, row })}>
      {text(action)}
    </RecordButton>
  )
  // Taken from `rows` and not from `shown`, so a search doesn't hide a request that awaits a
  // decision.
  const waiting = rows.filter(({ stop }) => stop?.status === 'pending')

  // In the banner a manager who asked for the stop himself reads that it is waiting, unless he is
  // the owner, who may decide on his own request. Withdrawing is open to a manager for anybody's
  // phone but his own; others need `can_manage` and must have made the request. In the table a new
  // code is offered only while the state is 'none' or 'pending'.
  return (
    <>
      <ListPage
        id="mob"
        title={text('devices')}
        subtitle={text('intro')}
        actions={
          <button type="button" data-testid="mob-link" onClick={() => setLinking(true)} className={secondaryBtnCls}>
            <Link2 aria-hidden className="size-4" />
            {text('link')}
          </button>
        }
        notices={
          waiting.length > 0 && (
            <Notice tone="warn" testId="mob-stop-banner" title={`${text('stop_banner')} (${waiting.length})`}>
              <ul className="grid gap-2">
                {waiting.map(row => (
                  <AboutRecord key={row.id}>
                    <li className="flex flex-wrap items-center gap-2">
                      <span className="grow">
                        <b>
                          <RecordName>{row.name}</RecordName>
                        </b>{' '}
                        — {stopText(row, lang)} · {text('stop_by')}: {row.stop?.requested_by || '—'} ·{' '}
                        {row.stop && withCodes(riyadhDate(row.stop.requested_at))}
                      </span>
                      {mayDecide(row) && !isOwnRequest(row) ? (
                        <>
                          {button('approve', row)}
                          {button('reject', row)}
                        </>
                      ) : (
                        text('stop_wait')
                      )}
                      {row.stop && row.id !== me && (is_manager || (can_manage && row.stop.requested_by_id === me)) && (
                        <StepButton
                          testId={`mob-withdraw-${row.id}`}
                          onStep={() => row.stop && withdraw(row.stop.id)}
                          look={`${secondaryBtnCls} ${compactBtnCls}`}
                        >
                          {text('withdraw')}
                        </StepButton>
                      )}
                    </li>
                  </AboutRecord>
                ))}
              </ul>
            </Notice>
          )
        }
      >
        <ReportTable
          id="mobdev"
          title={text('devices')}
          exportName="mobile-devices"
          empty={rows.length > 0 ? reportText(lang, 'no_match') : text('empty_emp')}
          index
          columns={columns}
          rows={shown}
          filters={[[text('employee'), query]]}
          toolbar={<SearchBox testId="mob-search" value={query} onChange={setQuery} placeholder={text('employee')} />}
          rowActions={row => (
            <span className="inline-flex items-center gap-1">
              {can_manage && (row.state === 'none' || row.state === 'pending') && (
                <StepButton
                  testId={`mob-gen-${row.id}`}
                  disabled={busy === row.id}
                  onStep={() => issueCode(row)}
                  look={`${secondaryBtnCls} ${compactBtnCls}`}
                >
                  {text('gen_code')}
                </StepButton>
              )}
              {actionsOf(row).length > 0 && (
                <PopupMenu testId={`mob-more-${row.id}`} label={text('more')}>
                  {actionsOf(row).map(action => (
                    <RecordButton
                      key={action}
                      testId={`mob-${action}-${row.id}`}
                      onClick={() => setAsked({ action, row })}
                      look={menuItemCls}
                    >
                      {text(action)}
                    </RecordButton>
                  ))}
                </PopupMenu>
              )}
            </span>
          )}
        />
      </ListPage>
      <Modal open={Boolean(asked)} title={asked && text(`${asked.action}_title`)} onClose={() => setAsked(undefined)}>
        {asked && <DeviceReasonForm {...asked} onDone={reload} />}
      </Modal>
      <Modal open={Boolean(issued)} title={text('code_title')} onClose={closeCode}>
        {issued && <ActivationCodeDialog {...issued} />}
      </Modal>
      <Modal open={linking} title={text('link_title')} onClose={() => setLinking(false)}>
        <AppLinkDialog employees={employees.rows} />
      </Modal>
    </>
  )
}

/** What the server gives as the reason of a stop that an offboarding asks for. */
const OFFBOARDING = 'إنهاء خدمة'

/**
 * On an English page the server's fixed Arabic reason is replaced by 'Offboarding'; it has to
 * match exactly, or it is shown as it came. Reasons that people typed aren't translated. Without a
 * stop the text is empty.
 */
const stopText = ({ stop }: EmployeeDeviceRow, lang: Lang): string =>
  stop
    ? `${STOP_REASONS[stop.reason_type][lang]}: ${lang === 'en' && stop.reason === OFFBOARDING ? 'Offboarding' : stop.reason}`
    : ''

/**
 * The fingerprint column exists only when `fingers` is known. Showing it earlier would claim that
 * nobody has registered one.
 */
const deviceColumns = (lang: Lang, fingers: Set<string> | null): ReportColumn<EmployeeDeviceRow>[] => {
  const label = (key: Parameters<typeof phoneText>[1]) => phoneText(lang, key)
  return [
    {
      key: 'name',
      label: label('employee'),
      strong: true,
      card: 'name',
      // Filtering before joining avoids a loose separator: an employee without a code is just the
      // name.
      text: ({ name, code }) => [name, code].filter(Boolean).join(' · '),
      // The drawn cell adds whether the employee has a login, which the plain text above leaves
      // out.
      render: ({ name, code, hasLogin }) => (
        <TwoLines
          main={name}
          more={[code && ltr(code), label(hasLogin ? 'has_login' : 'no_login')].filter(Boolean).join(' · ')}
        />
      ),
    },
    {
      key: 'state',
      label: { ar: 'الحالة', en: 'Status' },
      // When no stop is pending the second item is false or undefined and is filtered out, leaving
      // the state alone.
      text: ({ state, stop }) =>
        [DEVICE_STATES[state][lang], stop?.status === 'pending' && label('stop_pending_badge')]
          .filter(Boolean)
          .join(' · '),
      // The type and reason of a stop appear on hovering, also when it is no longer pending; the
      // extra badge is only for a pending one.
      render: row => (
        <span title={stopText(row, lang)} className="inline-flex flex-wrap gap-1">
          <StatusBadge of={DEVICE_STATES} status={row.state} />
          {row.stop?.status === 'pending' && <Badge tone="warn" text={label('stop_pending_badge')} />}
        </span>
      ),
    },
    { key: 'label', label: label('device'), card: 'none', ltr: true, text: row => agentName(row.label) },
    ...(fingers
      ? [
          {
            key: 'finger',
            label: label('bio_col'),
            // Empty unless the phone is active: only then does having or lacking a fingerprint say
            // something about its use.
            text: ({ id, state }: EmployeeDeviceRow) =>
              state === 'active' ? label(fingers.has(id) ? 'bio_on' : 'bio_off') : '',
          },
        ]
      : []),
    { key: 'via', label: label('via'), text: ({ via }) => (via ? label(`via_${via}`) : '') },
    {
      key: 'activatedAt',
      label: label('activated'),
      ltr: true,
      // Without a date the empty value is passed on, so `riyadhDate` is never called with nothing.
      text: ({ activatedAt }) => activatedAt && riyadhDate(activatedAt),
    },
    {
      key: 'used',
      label: label('self_use'),
      ltr: true,
      noSort: true,
      // Three uses out of an allowance of five read 3/5, and somebody without a login gets a dash.
      // Compared as text, '10/12' would come before '2/12', so the column can't be sorted sensibly
      // by what it shows.
      text: ({ hasLogin, used, allowance }) => (hasLogin ? `${used}/${allowance}` : '—'),
    },
  ]
}
