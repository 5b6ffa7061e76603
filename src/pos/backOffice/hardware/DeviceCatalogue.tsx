import { Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useOptionalTenantTable } from '../../../foundation/backend/useOptionalTenantTable'
import { ChoiceOption } from '../../../foundation/forms/ChoiceOption'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { StepButton } from '../../../foundation/forms/StepButton'
import { EmptyNote } from '../../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { tellSaved } from '../../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../../foundation/kit/screens/ScreenLoading'
import { cardCls, iconBtnCls, inputCls, primaryBtnCls } from '../../../foundation/kit/theme'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { apart, ltr } from '../../../foundation/text/ltr'
import { DEVICE_EVIDENCE_LEVELS, DEVICE_PROFILE_KINDS } from '../vocabularies'
import { hardwareText } from './texts'
import { type CatalogueEntry, type CatalogueKind, useCatalogue } from './useCatalogue'

const KINDS = Object.keys(DEVICE_PROFILE_KINDS) as CatalogueKind[]

/** As it is chosen: "Epson TM-T20III (USB/Ethernet)", "Geidea · Terminal". */
function entryLabel({ kind, name, detail }: CatalogueEntry, lang: Lang): string {
  if (kind === 'payment_provider') return `${apart(name[lang])} · ${apart(detail)}`
  return ltr(detail ? `${name[lang]} (${detail})` : name[lang])
}

/** Which devices and payment providers each register has. */
export function DeviceCatalogue({ canManage }: { canManage: boolean }) {
  const { lang } = useLanguage()
  const { entries, failed } = useCatalogue()
  const registers = useOptionalTenantTable('pos_registers', { orderBy: 'code', ascending: true })
  const devices = useOptionalTenantTable('pos_register_devices')
  const [wanted, setRegister] = useState('')
  const [kind, setKind] = useState<CatalogueKind>('receipt_printer')
  const [code, setCode] = useState('')
  const [terminal, setTerminal] = useState('')

  const open = registers.rows.filter(({ active }) => active !== false)
  const register = (open.find(({ id }) => id === wanted) ?? open.at(0))?.id ?? ''
  const chosen = entries.find(entry => entry.kind === kind && entry.code === code)
  const attached = devices.rows.filter(({ register_id }) => register_id === register)

  async function add() {
    if (!chosen) return
    const saved = await devices.insertRow({
      register_id: register,
      kind,
      ...(kind === 'payment_provider' ? { provider_code: code } : { profile_code: code }),
      terminal_id: terminal.trim() || null,
    })
    if (!saved) return
    tellSaved(chosen.name[lang])
    setCode('')
    setTerminal('')
  }

  if (registers.exists === false || devices.exists === false) {
    return (
      <Notice tone="info" testId="devcat-missing">
        {hardwareText(lang, 'catalogue_missing')}
      </Notice>
    )
  }
  const unread = [registers, devices].filter(({ rows }) => rows.length === 0)
  if (unread.some(({ connected }) => !connected)) {
    return <NotLoaded id="devcat" onRetry={() => unread.forEach(({ refresh }) => void refresh())} />
  }
  if (unread.some(({ loading }) => loading)) return <ScreenLoading />

  return (
    <section data-testid="devcat-panel" className={`${cardCls} p-4`}>
      <h2 className="font-semibold text-slate-900">{hardwareText(lang, 'catalogue')}</h2>
      <p className="mt-1 mb-4 text-slate-600 text-sm">{hardwareText(lang, 'cards_by_hand')}</p>
      {failed && (
        <Notice tone="risk" role="alert" testId="devcat-load-error" className="mb-4">
          {hardwareText(lang, 'catalogue_failed')}
        </Notice>
      )}

      <div className="grid gap-x-4 sm:grid-cols-2 xl:grid-cols-[4fr_3fr_6fr_4fr]">
        <FieldLabel label={hardwareText(lang, 'register')}>
          <select
            data-testid="devcat-reg"
            value={register}
            onChange={({ target }) => setRegister(target.value)}
            className={inputCls}
          >
            {open.map(({ id, code: number, name }) => (
              <ChoiceOption key={id} value={id} text={`${ltr(number)} · ${apart(name)}`} />
            ))}
          </select>
        </FieldLabel>
        <FieldLabel label={hardwareText(lang, 'kind')}>
          <select
            data-testid="devcat-kind"
            value={kind}
            onChange={({ target }) => {
              setKind(KINDS.find(one => one === target.value) ?? kind)
              setCode('')
            }}
            className={inputCls}
          >
            {KINDS.map(one => (
              <option key={one} value={one}>
                {DEVICE_PROFILE_KINDS[one][lang]}
              </option>
            ))}
          </select>
        </FieldLabel>
        <FieldLabel label={hardwareText(lang, 'entry')}>
          <select
            data-testid="devcat-pick"
            value={code}
            onChange={({ target }) => setCode(target.value)}
            className={inputCls}
          >
            <option value="">{hardwareText(lang, 'choose_entry')}</option>
            {entries
              .filter(entry => entry.kind === kind)
              .map(entry => (
                <option key={entry.code} value={entry.code}>
                  {entryLabel(entry, lang)}
                </option>
              ))}
          </select>
        </FieldLabel>
        <FieldLabel label={hardwareText(lang, 'terminal')}>
          <input
            data-testid="devcat-terminal"
            dir="ltr"
            autoComplete="off"
            value={terminal}
            placeholder={hardwareText(lang, 'terminal_hint')}
            onChange={({ target }) => setTerminal(target.value)}
            className={inputCls}
          />
        </FieldLabel>
      </div>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <StepButton testId="devcat-add" disabled={!canManage || !chosen || !register} onStep={add} look={primaryBtnCls}>
          <Plus aria-hidden className="size-4" />
          {hardwareText(lang, 'add')}
        </StepButton>
        {chosen && (
          <p data-testid="devcat-level" className="text-slate-600 text-sm">
            {DEVICE_EVIDENCE_LEVELS[chosen.level][lang]}
            {chosen.note && ` — ${apart(chosen.note)}`}
          </p>
        )}
      </div>

      {attached.length === 0 && <EmptyNote text={hardwareText(lang, 'none_attached')} />}
      <ul className="mt-4 divide-y divide-slate-100 border-slate-200 border-t text-sm empty:hidden">
        {attached.map(device => {
          const stored = device.provider_code ?? device.profile_code ?? ''
          const entry = entries.find(one => one.kind === device.kind && one.code === stored)
          return (
            <li key={device.id} data-testid="devcat-row" className="flex items-center gap-3 py-2 text-slate-700">
              <p className="min-w-0 grow break-words">
                <b className="font-semibold text-slate-900">{DEVICE_PROFILE_KINDS[device.kind][lang]}</b>{' '}
                <bdi>{entry?.name[lang] ?? stored}</bdi>
                {device.terminal_id && (
                  <>
                    {' · '}
                    <bdi dir="ltr">{device.terminal_id}</bdi>
                  </>
                )}
              </p>
              {canManage && (
                <StepButton
                  name={hardwareText(lang, 'remove')}
                  onStep={() => devices.deleteRow(device.id)}
                  look={iconBtnCls}
                >
                  <Trash2 aria-hidden className="size-4" />
                </StepButton>
              )}
            </li>
          )
        })}
      </ul>
    </section>
  )
}
