/*
 * Lists the terminals of a company, adds new ones, switches them on and off and creates the keys
 * by which they send their punches. The rows belong to the source that the panel hands in: adding
 * and switching go through its own methods, while a key comes from a call to the server, after
 * which the source is refreshed. A new key is held in the state of this component only as long as
 * its dialog is open. The choices of the last saved form are kept here too, as the start of the
 * next one.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { backendAddress } from '../../foundation/backend/address'
import { supabase } from '../../foundation/backend/client'
import type { AttDevice } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import type { OptionalTableSource } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { compactBtnCls, inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { brandOf, DEVICE_BRANDS, DEVICE_CONNECTORS } from './deviceBrands'
import { terminalText } from './texts'

/**
 * The shape of the body a sender has to post, with <key> standing where the created key goes. The
 * Z marks UTC: 05:01 there is 08:01 on a clock that runs 180 minutes ahead.
 */
const EXAMPLE = '{"p_token": "<key>", "p_punches": [{"user": "7", "at": "2026-10-20T05:01:00Z"}]}'

/** The terminals of the company, with their keys. */
export function DeviceList({ source }: { source: OptionalTableSource<'att_devices'> }) {
  const { lang, t } = useLanguage()
  const [adding, setAdding] = useState(false)
  // Kept here and not in the form, which only reports them on saving, so that a later form can
  // start from them.
  const [choices, setChoices] = useState(FIRST_CHOICES)
  // Empty means that there is no key to show. Any other text opens the dialog, and closing it
  // empties this again, after which the table has only the hint of the key.
  const [key, setKey] = useState('')
  // One flag for all rows: while a key is on its way, the key buttons of every device are
  // disabled, so that a second answer can't replace the first in the dialog.
  const [asking, setAsking] = useState(false)

  const columns = useMemo(
    (): ReportColumn<AttDevice>[] => [
      {
        key: 'name',
        label: terminalText(lang, 'device'),
        strong: true,
        card: 'name',
        // Model and serial may be null and are left out then, without a stray dot: a name Gate
        // with the serial A1 reads "Gate · A1".
        text: ({ name, model, serial }) => [name, model, serial].filter(Boolean).join(' · '),
      },
      { key: 'brand', label: terminalText(lang, 'brand'), text: ({ brand }) => brandOf(brand)?.name ?? brand },
      {
        key: 'connector',
        label: terminalText(lang, 'connection'),
        // The hint is a piece of the key behind an ellipsis. It is wrapped by ltr to keep its
        // order within an Arabic line.
        text: ({ connector, token_hint }) =>
          DEVICE_CONNECTORS[connector].title[lang] + (token_hint ? ` · ${ltr(`…${token_hint}`)}` : ''),
      },
      {
        key: 'last_seen',
        label: terminalText(lang, 'last_seen'),
        ltr: true,
        // Sixteen characters are the length of a date with hours and minutes, as in 2026-10-20
        // 08:01. A device that was never seen gets a dash.
        text: ({ last_seen }) => (last_seen ? riyadhTimestamp(last_seen).slice(0, 16) : '—'),
      },
    ],
    [lang],
  )

  // Serves the first key of a device as well as a later one. The row asks for confirmation only
  // where a hint shows that a key exists already.
  async function createKey({ id }: AttDevice) {
    setAsking(true)
    // The client reports a failed call in its answer instead of throwing, with null as data. The
    // buttons are therefore freed again before the answer is looked at.
    const { data } = await supabase.rpc('att_device_token', { p_device: id })
    setAsking(false)
    if (!data) return showToast(terminalText(lang, 'key_failed'))
    setKey(data)
    // Fetches the rows again for the new token_hint, by which the button of this row turns from
    // creating a key to replacing it.
    source.refresh()
  }

  const { loading, onRetry } = listState(source)
  // Stands below all the hooks, which React needs to run in the same order on every render. While
  // a retry is loading, the table with its loading text is shown instead.
  if (onRetry && !loading) return <NotLoaded id="dev" onRetry={onRetry} />
  return (
    <>
      <PageHeading
        actions={
          <button type="button" data-testid="dev-new" onClick={() => setAdding(true)} className={primaryBtnCls}>
            <Plus aria-hidden className="size-4" />
            {terminalText(lang, 'add')}
          </button>
        }
      />
      <ReportTable
        id="dev"
        columns={columns}
        rows={source.rows}
        empty={loading ? t('ss_loading') : terminalText(lang, 'none_yet')}
        noExport
        rowActions={device => (
          <>
            {device.connector !== 'file_import' &&
              (device.token_hint ? (
                <RowConfirmButton
                  testId={`dev-token-${device.id}`}
                  label={terminalText(lang, 'new_key')}
                  question={terminalText(lang, 'new_key_ask')}
                  disabled={asking}
                  onConfirm={() => createKey(device)}
                />
              ) : (
                <StepButton
                  testId={`dev-token-${device.id}`}
                  disabled={asking}
                  onStep={() => createKey(device)}
                  look={`${secondaryBtnCls} ${compactBtnCls}`}
                >
                  {terminalText(lang, 'create_key')}
                </StepButton>
              ))}
            <StepButton
              role="switch"
              aria-checked={device.active}
              testId={`dev-active-${device.id}`}
              onStep={() => source.updateRow(device.id, { active: !device.active })}
              look={`${secondaryBtnCls} ${compactBtnCls} ms-1 aria-checked:text-emerald-800`}
            >
              {terminalText(lang, device.active ? 'on' : 'off')}
            </StepButton>
          </>
        )}
      />
      <Modal open={adding} title={terminalText(lang, 'add')} onClose={() => setAdding(false)}>
        <DeviceForm choices={choices} onChoices={setChoices} onSave={source.insertRow} />
      </Modal>
      <Modal open={key !== ''} title={terminalText(lang, 'new_key')} onClose={() => setKey('')}>
        <div data-testid="dev-token-box" className="grid gap-3 text-sm">
          <p>{terminalText(lang, 'key_once')}</p>
          <code
            data-testid="dev-token-value"
            dir="ltr"
            className="select-all break-all rounded-lg bg-slate-100 px-3 py-2 text-left"
          >
            {key}
          </code>
          <p dir="ltr" className="break-all text-left text-slate-600 text-xs leading-5">
            POST {backendAddress.url}/rest/v1/rpc/att_ingest · {EXAMPLE}
            <br />
            apikey: {backendAddress.anonKey}
          </p>
          <div>
            <button type="button" onClick={() => setKey('')} className={primaryBtnCls}>
              {terminalText(lang, 'copied')}
            </button>
          </div>
        </div>
      </Modal>
    </>
  )
}

/**
 * DeviceList uses this above its declaration, which works because a component reads it only when
 * it renders, after the module has run. The connector must be one of the brand's own paths, hence
 * both come from the same entry.
 */
const FIRST_CHOICES = { brand: DEVICE_BRANDS[0], connector: DEVICE_BRANDS[0].paths[0], offset: '180', branch: '' }

interface DeviceFormProps {
  /** Those of the terminal before: most companies have several of a kind. */
  choices: typeof FIRST_CHOICES
  /**
   * Called on saving, not on each change, so a form that is closed unsaved leaves the remembered
   * choices as they were.
   */
  onChoices: (choices: typeof FIRST_CHOICES) => void
  onSave: OptionalTableSource<'att_devices'>['insertRow']
}

function DeviceForm({ choices, onChoices, onSave }: DeviceFormProps) {
  const { lang } = useLanguage()
  const { rows: branches } = useSharedTable('branches')
  // The choices are copied once, when the form mounts; later changes of them don't reach a form
  // that is already there. The offset stays a text while it is typed and becomes a number on
  // saving.
  const [form, setForm] = useState({ name: '', model: '', serial: '', ...choices })
  // Builds on the form of the current render, so a second call in the same event would undo the
  // first. Fields that change together have to go into one patch.
  const change = (patch: Partial<typeof form>) => setForm({ ...form, ...patch })

  // One name serves as the label, the test id and the field of the form. Further attributes come
  // last and can overrule those before them. The name box uses them for a pattern that asks for
  // two characters other than blanks: "A1" passes, "A" doesn't.
  const typed = (name: 'name' | 'serial' | 'model', others = {}) => (
    <FieldLabel label={terminalText(lang, name)}>
      <input
        data-testid={`dev-${name}`}
        value={form[name]}
        onChange={({ target }) => change({ [name]: target.value })}
        className={inputCls}
        {...others}
      />
    </FieldLabel>
  )
  return (
    <Form
      id="dev"
      saveTestId="dev-add"
      saveLabel={terminalText(lang, 'add')}
      recordName={form.name}
      onSave={() => {
        const { brand, connector, offset, branch } = form
        // Remembered before the insert has answered, so the choices stay even if it fails. Name,
        // model and serial are left out, as they belong to a single device.
        onChoices({ brand, connector, offset, branch })
        // Model and serial are stored as null when blank, and so is the branch when all branches
        // are chosen. The result goes back to Form, which called this.
        return onSave({
          name: form.name.trim(),
          brand: form.brand.code,
          connector: form.connector,
          active: true,
          model: form.model.trim() || null,
          serial: form.serial.trim() || null,
          branch_id: form.branch || null,
          tz_offset_min: Number(form.offset) || 180,
        })
      }}
    >
      {typed('name', {
        required: true,
        pattern: '.*\\S.*\\S.*',
        title: terminalText(lang, 'name_missing'),
        placeholder: terminalText(lang, 'name_example'),
      })}
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={terminalText(lang, 'brand')}>
          <select
            data-testid="dev-brand"
            value={form.brand.code}
            onChange={({ target }) => {
              // A code that no brand has leaves the brand as it was.
              const brand = brandOf(target.value) ?? form.brand
              // The connector is set along with the brand, because the old one may not be among
              // the new brand's paths and the select would then have no option for it.
              change({ brand, connector: brand.paths[0] })
            }}
            className={inputCls}
          >
            {DEVICE_BRANDS.map(({ code, name }) => (
              <option key={code} value={code}>
                {name}
              </option>
            ))}
          </select>
        </FieldLabel>
        <FieldLabel label={terminalText(lang, 'connection')} hint={DEVICE_CONNECTORS[form.connector].note[lang]}>
          <select
            data-testid="dev-connector"
            value={form.connector}
            onChange={({ target }) =>
              change({ connector: form.brand.paths.find(path => path === target.value) ?? form.connector })
            }
            className={inputCls}
          >
            {form.brand.paths.map(path => (
              <option key={path} value={path}>
                {DEVICE_CONNECTORS[path].title[lang]}
              </option>
            ))}
          </select>
        </FieldLabel>
        {typed('serial')}
        {typed('model')}
        <FieldLabel label={terminalText(lang, 'offset')}>
          <input
            type="number"
            data-testid="dev-tz"
            min={-720}
            max={840}
            value={form.offset}
            onChange={({ target }) => change({ offset: target.value })}
            className={inputCls}
          />
        </FieldLabel>
        {branches.length > 0 && (
          <FieldLabel label={terminalText(lang, 'branch')}>
            <select
              data-testid="dev-branch"
              value={form.branch}
              onChange={({ target }) => change({ branch: target.value })}
              className={inputCls}
            >
              <option value="">{terminalText(lang, 'all_branches')}</option>
              {branches.map(({ id, name }) => (
                <option key={id} value={id}>
                  {name}
                </option>
              ))}
            </select>
          </FieldLabel>
        )}
      </div>
    </Form>
  )
}
