import {
  CloudOff,
  DoorClosed,
  ListChecks,
  type LucideIcon,
  Maximize,
  Monitor,
  Receipt,
  Undo2,
  Wallet,
} from 'lucide-react'
import { PopupMenu } from '../../foundation/kit/PopupMenu'
import { iconBtnCls, menuItemCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useMedia } from '../../foundation/kit/useMedia'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { canLinkDrawer } from '../devices/cashDrawer'
import type { ShiftSummary } from '../offlineOutbox/shift'
import { WhoSells } from '../pieces/WhoSells'
import type { OpenTill } from './openTill'
import { screenText } from './texts'
import type { Drawer } from './useDrawer'

interface TillBarProps {
  till: OpenTill
  rep: ShiftSummary
  drawer: Drawer
  canReturn: boolean
  onSales: () => void
  onReturn: () => void
  onDesk: () => void
  onFullScreen: () => void
  onCloseShift: () => void
}

/** Who sells where, what the shift has come to, and what is done beside selling. */
export function TillBar({ till, rep, drawer, canReturn, ...actions }: TillBarProps) {
  const { lang, t } = useLanguage()
  const phone = useMedia('(width < 48rem)', false)
  const { cashier, label, branch, shift, limits } = till
  const drawerText = !drawer.isLinked ? 'link_drawer' : drawer.isOn ? 'drawer_on' : 'drawer_off'
  const look = phone ? menuItemCls : secondaryBtnCls
  const seldom = (
    <>
      {canLinkDrawer() && (
        <BarButton
          id="pos-drawer"
          icon={Wallet}
          text={screenText(lang, drawerText)}
          pressed={drawer.isOn}
          look={look}
          onClick={drawer.press}
        />
      )}
      <BarButton
        id="pos-cashier-enter"
        icon={Monitor}
        text={screenText(lang, 'cashier_mode')}
        look={look}
        onClick={actions.onDesk}
      />
      <a href="/till" data-testid="pos-offline-link" title={screenText(lang, 'offline_till_hint')} className={look}>
        <CloudOff aria-hidden className="size-4 max-xl:hidden" />
        {screenText(lang, 'offline_till')}
      </a>
      <button
        type="button"
        aria-label={screenText(lang, 'full_screen')}
        title={screenText(lang, 'full_screen')}
        onClick={actions.onFullScreen}
        className={phone ? menuItemCls : iconBtnCls}
      >
        {phone ? screenText(lang, 'full_screen') : <Maximize aria-hidden className="size-5" />}
      </button>
    </>
  )
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <p className="flex min-w-0 items-center gap-1.5 text-slate-600 text-sm">
        <Receipt aria-hidden className="size-5 shrink-0 text-brand" />
        <span className="min-w-0 break-words">
          <WhoSells cashier={cashier} register={label} branch={branch?.name} shift={shift.number} />
        </span>
      </p>
      <dl data-testid="pos-shift-kpis" className="flex gap-4 text-sm max-md:hidden">
        {(
          [
            ['sales_count', formatInt(rep.count)],
            ['sales_total', SAR(rep.total)],
            ['cash', SAR(rep.cash)],
          ] as const
        ).map(([key, value]) => (
          <div key={key} className="flex gap-1.5">
            <dt className="text-slate-600">{screenText(lang, key)}</dt>
            <dd className="font-semibold text-slate-900">{value}</dd>
          </div>
        ))}
      </dl>
      <div className="flex flex-wrap items-center gap-2 lg:ms-auto">
        <BarButton id="pos-shift-sales" icon={ListChecks} text={screenText(lang, 'sales')} onClick={actions.onSales} />
        {canReturn && (
          <BarButton id="pos-returns" icon={Undo2} text={screenText(lang, 'return')} onClick={actions.onReturn} />
        )}
        {!phone && seldom}
        {limits.canClose && (
          <BarButton
            id="pos-close-shift"
            icon={DoorClosed}
            text={screenText(lang, 'close_shift')}
            onClick={actions.onCloseShift}
          />
        )}
        {phone && (
          <PopupMenu testId="pos-seldom" label={t('ss_more')}>
            {seldom}
          </PopupMenu>
        )}
      </div>
    </div>
  )
}

interface BarButtonProps {
  id: string
  icon: LucideIcon
  text: string
  pressed?: boolean
  look?: string
  onClick: () => void
}

const BarButton = ({ id, icon: Icon, text, pressed, look = secondaryBtnCls, onClick }: BarButtonProps) => (
  <button
    type="button"
    data-testid={id}
    aria-pressed={pressed}
    onClick={onClick}
    className={`${look} aria-pressed:border-brand aria-pressed:text-brand`}
  >
    <Icon aria-hidden className="size-4 max-xl:hidden" />
    {text}
  </button>
)
