import type { ReactNode } from 'react'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { cardCls, inputCls } from '../../../foundation/kit/theme'
import { StatusBadge, statusesIn } from '../../../foundation/records/statuses'
import { riyadhTimestamp } from '../../../foundation/text/dates'
import { useLanguage } from '../../../foundation/text/language'
import {
  changeDevice,
  POS_DEVICE_KINDS,
  type PosDeviceKind,
  RECEIPT_PAPER_WIDTHS,
  useDevicesStatus,
  usePosDeviceSettings,
} from '../../devices/posDevices'
import { DEVICE_STATUS_HINTS, DEVICE_STATUS_LEVELS, POS_DEVICE_SLOT_LABELS } from '../vocabularies'
import { DrawerTest, PrinterTest, ScannerTest } from './deviceTests'
import { HotkeysEditor } from './HotkeysEditor'
import { hardwareText } from './texts'

const TESTS: Record<PosDeviceKind, ReactNode> = {
  scanner: <ScannerTest />,
  receipt: <PrinterTest kind="receipt" />,
  drawer: <DrawerTest />,
  label: <PrinterTest kind="label" />,
  bridge: null,
}

/** The devices and shortcut keys of this browser. */
export function PosHardwarePanel() {
  const { lang } = useLanguage()
  return (
    <div data-testid="hardware-panel" className="grid gap-4">
      <Notice tone="info">{hardwareText(lang, 'honest')}</Notice>
      <div className="grid gap-4 md:grid-cols-2 xl:grid-cols-3">
        {POS_DEVICE_KINDS.map(kind => (
          <DeviceCard key={kind} kind={kind}>
            {TESTS[kind]}
          </DeviceCard>
        ))}
        <section className={`${cardCls} p-4`}>
          <h2 className="mb-3 font-semibold text-slate-900">{hardwareText(lang, 'legend')}</h2>
          <dl className="grid grid-cols-[auto_1fr] items-start gap-x-3 gap-y-2 text-sm">
            {statusesIn(DEVICE_STATUS_LEVELS).map(level => (
              <div key={level} className="contents">
                <dt>
                  <StatusBadge of={DEVICE_STATUS_LEVELS} status={level} />
                </dt>
                <dd className="text-slate-600">{DEVICE_STATUS_HINTS[level][lang]}</dd>
              </div>
            ))}
          </dl>
        </section>
      </div>
      <HotkeysEditor />
    </div>
  )
}

/** How a device stands, and what it is. */
function DeviceCard({ kind, children }: { kind: PosDeviceKind; children: ReactNode }) {
  const { lang } = useLanguage()
  const entry = usePosDeviceSettings()[kind]
  const { level, note, method, last } = useDevicesStatus()[kind]
  return (
    <section
      data-testid={`hw-card-${kind}`}
      data-level={level}
      className={`${cardCls} flex min-w-0 flex-col gap-3 p-4 text-sm`}
    >
      <header className="flex items-center justify-between gap-3">
        <h2 className="font-semibold text-base text-slate-900">{POS_DEVICE_SLOT_LABELS[kind][lang]}</h2>
        <span data-testid={`hw-level-${kind}`} className="shrink-0">
          <StatusBadge of={DEVICE_STATUS_LEVELS} status={level} />
        </span>
      </header>
      <div className="text-slate-600">
        <p>
          {DEVICE_STATUS_HINTS[level][lang]}
          {note && ` — ${hardwareText(lang, note)}`}
        </p>
        <p className="mt-1">
          {hardwareText(lang, 'connection')}: <bdi dir="ltr">{method}</bdi>
          {last && (
            <>
              {' · '}
              {hardwareText(lang, 'last_test')}:{' '}
              <bdi dir="ltr" className="whitespace-nowrap">
                {riyadhTimestamp(last).slice(0, 16)}
              </bdi>
            </>
          )}
        </p>
      </div>
      {(kind === 'receipt' || kind === 'drawer' || kind === 'label') && (
        <div className="flex gap-3">
          <FieldLabel label={hardwareText(lang, 'model')} className="mb-0! grow">
            <input
              dir="auto"
              value={entry?.model ?? ''}
              placeholder={hardwareText(lang, 'model_hint')}
              onChange={({ target }) => changeDevice(kind, { model: target.value })}
              className={inputCls}
            />
          </FieldLabel>
          {kind === 'receipt' && (
            <FieldLabel label={hardwareText(lang, 'paper')} className="mb-0! w-32 shrink-0">
              <select
                value={entry?.paper ?? ''}
                onChange={({ target }) =>
                  changeDevice(kind, { paper: RECEIPT_PAPER_WIDTHS.find(width => width === target.value) ?? '' })
                }
                className={inputCls}
              >
                <option value="">{hardwareText(lang, 'paper')}</option>
                {RECEIPT_PAPER_WIDTHS.map(width => (
                  <option key={width}>{width}</option>
                ))}
              </select>
            </FieldLabel>
          )}
        </div>
      )}
      <div className="mt-auto flex flex-wrap items-center gap-2 empty:hidden">{children}</div>
    </section>
  )
}
