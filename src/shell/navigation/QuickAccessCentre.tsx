import { Zap } from 'lucide-react'
import { useEffect, useId, useRef, useState } from 'react'
import { isDialogOpen } from '../../foundation/kit/dialogs/dialogs'
import { isShortcut } from '../../foundation/kit/screens/shortcuts'
import { useLanguage } from '../../foundation/text/language'
import { QuickAccessPanel } from './QuickAccessPanel'
import type { LauncherNavigation } from './quickAccess'
import { quickAccessText } from './texts'

interface QuickAccessCentreProps {
  allowedViews: readonly string[]
  nav: LauncherNavigation
  /** The round button of narrow screens. */
  compact?: boolean
}

export function QuickAccessCentre({ allowedViews, nav, compact = false }: QuickAccessCentreProps) {
  const { lang } = useLanguage()
  const [open, setOpen] = useState(false)
  const [query, setQuery] = useState('')
  const [department, setDepartment] = useState<string | null>(null)
  const launcher = useRef<HTMLButtonElement>(null)
  const panelId = useId()

  useEffect(() => {
    function onKey(event: KeyboardEvent) {
      // Two launchers are mounted at times; only the one on screen answers.
      if (!isShortcut(event, 'k') || !launcher.current?.getClientRects().length || isDialogOpen()) return
      event.preventDefault()
      setOpen(current => !current)
    }
    document.addEventListener('keydown', onKey)
    return () => document.removeEventListener('keydown', onKey)
  }, [])

  function close(returnFocus: boolean) {
    setOpen(false)
    setQuery('')
    setDepartment(null)
    if (returnFocus) launcher.current?.focus()
  }

  return (
    <>
      <button
        ref={launcher}
        type="button"
        data-testid="quick-access-btn"
        // The wide one is named by the words that it shows.
        aria-label={compact ? quickAccessText(lang, 'open') : undefined}
        aria-haspopup="dialog"
        aria-expanded={open}
        aria-controls={open ? panelId : undefined}
        title={quickAccessText(lang, 'btn')}
        onClick={() => (open ? close(false) : setOpen(true))}
        className={`inline-flex shrink-0 cursor-pointer items-center justify-center gap-1.5 rounded-full border border-brand-line bg-brand-tint text-sm font-medium text-brand-dark transition-colors hover:bg-brand-soft ${compact ? 'size-9' : 'h-9 px-4'}`}
      >
        {!compact && <span>{quickAccessText(lang, 'w1')}</span>}
        <Zap aria-hidden className="size-4 fill-current" />
        {!compact && <span>{quickAccessText(lang, 'w2')}</span>}
      </button>
      {open && (
        <QuickAccessPanel
          id={panelId}
          launcher={launcher}
          allowedViews={allowedViews}
          nav={nav}
          query={query}
          setQuery={setQuery}
          department={department}
          setDepartment={setDepartment}
          onClose={close}
        />
      )}
    </>
  )
}
