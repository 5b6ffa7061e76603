import { LogOut } from 'lucide-react'
import { type PointerEvent, type ReactNode, type RefObject, useState } from 'react'
import { Badge } from '../../foundation/kit/Badge'
import { Notice } from '../../foundation/kit/notices/Notice'
import { ToastPlace } from '../../foundation/kit/notices/ToastPlace'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { DEVICE_STATUS_LEVELS } from '../backOffice/vocabularies'
import { POS_HOTKEY_ACTIONS } from '../devices/hotkeys'
import { POS_DEVICE_NAMES } from '../devices/posDevices'
import type { PosCartLine } from '../offlineOutbox/cart'
import type { ShiftSummary } from '../offlineOutbox/shift'
import { POS_TOUCH_BUTTON } from '../pieces/tiles'
import { WhoSells } from '../pieces/WhoSells'
import { DeskLines } from './DeskLines'
import { DeskSide, type DeskSideProps } from './DeskSide'
import { LastLine } from './LastLine'
import { deskText, keyText, screenText } from './texts'

interface CashierDeskProps extends DeskSideProps {
  user: string
  register: string
  branchName: string
  shiftNumber: string
  rep: Pick<ShiftSummary, 'count' | 'total'>
  /** The line that was added or increased last. */
  lastId: string
  selId: string
  scanRef: RefObject<HTMLInputElement | null>
  qtyRef: RefObject<HTMLInputElement | null>
  /** Why the last scan found nothing. */
  scanError: string
  hw: Partial<Record<keyof typeof POS_DEVICE_NAMES, { level: keyof typeof DEVICE_STATUS_LEVELS }>>
  /** What keeps the whole till from working as it should. */
  notice?: ReactNode
  onSelect: (id: string) => void
  onClearError: () => void
  onScanText: (text: string) => void
  onQty: (line: PosCartLine, qty: number) => void
  onRemove: (line: PosCartLine) => void
  onExit: () => void
  /** A pointer was released anywhere on the desk. */
  onBg: (event: PointerEvent) => void
}

/** The whole window for selling with a scanner and the keyboard. It keeps nothing but what is typed as a code. */
export function CashierDesk(props: CashierDeskProps) {
  const { cart, lastId, keys } = props
  const { lang, dir } = useLanguage()
  return (
    <div
      data-testid="cashier-desk"
      dir={dir}
      onPointerUp={props.onBg}
      className="fixed inset-0 z-50 flex flex-col bg-slate-100 pb-[var(--foot-bar,0px)] max-lg:overflow-y-auto max-lg:pt-(--toasts)"
    >
      <DeskHeader {...props} />
      {props.notice}
      <div className="flex flex-col gap-3 p-3 max-lg:shrink-0 lg:min-h-0 lg:grow lg:flex-row">
        <main className="flex min-w-0 flex-col gap-3 lg:min-h-0 lg:grow">
          <ScanField {...props} />
          <LastLine
            line={cart.lines.find(({ id }) => id === lastId)}
            quantityKey={keys.qty}
            qtyRef={props.qtyRef}
            onQty={props.onQty}
          />
          <DeskLines lines={cart.lines} selId={props.selId} onSelect={props.onSelect} onRemove={props.onRemove} />
          <ToastPlace />
        </main>
        <DeskSide {...props} />
      </div>
      <footer
        data-testid="cashier-keys"
        className="flex shrink-0 flex-wrap gap-x-4 gap-y-1 border-slate-200 border-t bg-white px-3 py-1.5 text-slate-600 text-xs max-lg:hidden"
      >
        {POS_HOTKEY_ACTIONS.map(action => (
          <span key={action} className="flex items-center gap-1.5">
            <kbd className="rounded border border-slate-300 bg-slate-50 px-1.5 font-sans text-slate-800 leading-5">
              {keys[action]}
            </kbd>
            {keyText(lang, action)}
          </span>
        ))}
      </footer>
    </div>
  )
}

function DeskHeader({ user, register, branchName, shiftNumber, rep, hw, onExit }: CashierDeskProps) {
  const { lang } = useLanguage()
  return (
    <header className="flex shrink-0 flex-wrap items-center gap-x-4 gap-y-1 border-slate-200 border-b bg-white px-3 py-1.5 text-slate-700 text-sm">
      <p className="min-w-0 grow break-words">
        <WhoSells cashier={user} register={register} branch={branchName} shift={shiftNumber} />
      </p>
      <div data-testid="cashier-hw" className="flex gap-1.5 text-xs max-md:hidden">
        {(['scanner', 'receipt', 'drawer'] as const).map(kind => {
          const level = hw[kind]?.level ?? 'not_configured'
          const { tone, [lang]: name } = DEVICE_STATUS_LEVELS[level]
          return (
            <span key={kind} data-testid={`hw-${kind}`} data-level={level}>
              <Badge tone={tone} text={`${POS_DEVICE_NAMES[kind][lang]}: ${name}`} />
            </span>
          )
        })}
      </div>
      <p className="max-xl:hidden">
        {screenText(lang, 'sales_count')} <b className="text-slate-900">{formatInt(rep.count)}</b>
        {' · '}
        {screenText(lang, 'sales_total')} <b className="text-slate-900">{SAR(rep.total)}</b>
      </p>
      <button
        type="button"
        data-testid="cashier-exit"
        onClick={onExit}
        className={`${POS_TOUCH_BUTTON} border border-slate-300 bg-white font-medium! text-slate-700 hover:bg-slate-50`}
      >
        <LogOut aria-hidden className="size-4" />
        {deskText(lang, 'exit')}
      </button>
    </header>
  )
}

function ScanField({ scanRef, scanError, keys, onScanText, onClearError }: CashierDeskProps) {
  const { lang, dir } = useLanguage()
  const [text, setText] = useState('')
  return (
    <>
      <input
        ref={scanRef}
        data-testid="cashier-scan"
        autoComplete="off"
        // The hint runs as the page does, and loses its end where it is too long.
        dir={text ? 'ltr' : dir}
        aria-label={deskText(lang, 'scan_field')}
        placeholder={`${deskText(lang, 'scan_hint')}   (${keys.focus})`}
        value={text}
        onChange={({ target }) => {
          setText(target.value)
          if (scanError) onClearError()
        }}
        onKeyDown={event => {
          if (event.key !== 'Enter') return
          event.preventDefault()
          setText('')
          if (text.trim()) onScanText(text)
        }}
        className={`${inputCls} min-h-14 shrink-0 text-xl! placeholder:text-base`}
      />
      {scanError && (
        <Notice tone="risk" role="alert" testId="cashier-scan-error" className="font-semibold text-base!">
          {scanError}
        </Notice>
      )}
    </>
  )
}
