import { ChevronDown, Ellipsis } from 'lucide-react'
import { type KeyboardEvent, type MouseEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { useLanguage } from '../text/language'
import { useAboutRecord } from './presses/recordAround'
import { iconBtnCls, menuItemCls } from './theme'

export interface PopupMenuProps {
  testId: string
  label: string
  /** What its button shows in place of the sign for more, and how it looks. */
  face?: ReactNode
  look?: string
  disabled?: boolean
  /** Asks whether its button is meant. The menu holds what means it, and the way back. */
  asks?: boolean
  /** Stands above the buttons. */
  note?: string
  onClose?: () => void
  /** Buttons, or none under a note; the menu closes when one is pressed, unless that has `data-keeps-open`. */
  children?: ReactNode
}

/**
 * What else can be done or read here. It lies over whatever is around, such as a table, which would cut it off at its edge;
 * browsers that know no popovers show its buttons in their place.
 */
export function PopupMenu(props: PopupMenuProps) {
  const { testId, label, face, look = iconBtnCls, disabled, asks, note, onClose, children } = props
  const { t } = useLanguage()
  const menuId = useId()
  const button = useRef<HTMLButtonElement>(null)
  const menu = useRef<HTMLDivElement>(null)
  const [open, setOpen] = useState(false)
  const about = useAboutRecord()

  // It would stay behind while the page scrolls.
  useEffect(() => {
    if (!open) return
    const close = () => menu.current?.hidePopover?.()
    window.addEventListener('scroll', close, { capture: true, once: true })
    return () => window.removeEventListener('scroll', close, { capture: true })
  }, [open])

  /** Below its button, or above it where the window ends. */
  function place(isOpen: boolean) {
    setOpen(isOpen)
    if (!isOpen) onClose?.()
    if (!isOpen || !button.current || !menu.current) return
    const { left, right, top, bottom } = button.current.getBoundingClientRect()
    const { offsetWidth: width, offsetHeight: height, style } = menu.current
    const start = getComputedStyle(menu.current).direction === 'rtl' ? left : right - width
    style.left = `${Math.max(8, Math.min(start, window.innerWidth - width - 8))}px`
    style.top = `${bottom + 4 + height > window.innerHeight ? Math.max(8, top - 4 - height) : bottom + 4}px`
  }

  function closeAfter({ target }: MouseEvent) {
    if (!(target instanceof Element && target.closest('[data-keeps-open]'))) menu.current?.hidePopover?.()
  }

  /** The browser closes the menu, and the dialog around stays. */
  const keepEscape = (event: KeyboardEvent) => open && event.key === 'Escape' && event.stopPropagation()

  return (
    <>
      <button
        {...about()}
        ref={button}
        type="button"
        data-testid={testId}
        // It can stand in a menu itself.
        data-keeps-open
        aria-label={label}
        title={label}
        aria-expanded={open}
        disabled={disabled}
        popoverTarget={menuId}
        onKeyDown={keepEscape}
        className={look}
      >
        {face ?? <Ellipsis aria-hidden className="size-4" />}
        {face && !asks && <ChevronDown aria-hidden className="size-4 shrink-0 text-slate-500" />}
      </button>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the buttons in it are what is pressed */}
      <div
        ref={menu}
        id={menuId}
        popover="auto"
        onToggle={({ newState }) => place(newState === 'open')}
        // What is done then gives the focus back to the button that asked, or to the same one of the next record.
        onClickCapture={() => asks && button.current?.focus({ preventScroll: true })}
        onClick={closeAfter}
        onKeyDown={keepEscape}
        // Unseen until it has its place.
        className={`inset-auto m-0 min-w-40 rounded-lg border border-slate-200 bg-white py-1 shadow-lg ${open ? '' : '[&:popover-open]:opacity-0'}`}
      >
        {note && (
          <p
            data-keeps-open
            className="max-w-72 whitespace-normal px-3.5 py-1.5 text-start text-slate-700 text-xs leading-5"
          >
            {note}
          </p>
        )}
        {children}
        {asks && (
          <button type="button" className={menuItemCls}>
            {t('back')}
          </button>
        )}
      </div>
    </>
  )
}
