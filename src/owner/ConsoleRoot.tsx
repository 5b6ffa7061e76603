import { Checking } from '../foundation/auth/Checking'
import { NoBackend } from '../foundation/auth/NoBackend'
import { useSession } from '../foundation/auth/useSession'
import { hasBackend } from '../foundation/backend/client'
import { signOut } from '../foundation/backend/signOut'
import { confirmDiscard } from '../foundation/forms/unsavedGuard'
import { ToastHost } from '../foundation/kit/notices/ToastHost'
import { lazyScreen } from '../foundation/kit/screens/lazyScreen'
import { ScreenBoundary } from '../foundation/kit/screens/ScreenBoundary'
import { addTexts, FRAME_DICTIONARY } from '../foundation/text/frameDictionary'
import { LanguageProvider } from '../foundation/text/LanguageProvider'
import { ConsoleLogin } from './seat/ConsoleLogin'
import { NotOwnerScreen } from './seat/NotOwnerScreen'
import { useSeat } from './seat/useSeat'
import { consoleText } from './texts'

const ConsoleShell = lazyScreen(() => import('./shell/ConsoleShell'), 'ConsoleShell', Checking)

const [titleAr, titleEn] = consoleText.table.console_title
addTexts({ console_page_title: [`NAVO-ERP v3 — ${titleAr}`, `NAVO-ERP v3 — ${titleEn}`] })

/** The operator's own page. */
export const ConsoleRoot = () => (
  <LanguageProvider dictionary={FRAME_DICTIONARY} title="console_page_title">
    <ToastHost />
    <ScreenBoundary>{hasBackend ? <Gate /> : <NoBackend />}</ScreenBoundary>
  </LanguageProvider>
)

/** Shows the console to whom the server calls its operator. It refuses everybody else by itself, whatever this shows. */
function Gate() {
  const { session, setSession } = useSession()
  const { seat, checkSeat } = useSeat(session?.user.id ?? null)

  async function leave() {
    if (!confirmDiscard()) return
    await signOut()
    setSession(null)
  }

  if (session === null) return <ConsoleLogin />
  if (!session || seat === 'unknown') return <Checking waysOut={{ retry: checkSeat, signOut: leave }} />
  if (seat === 'held') return <ConsoleShell user={session.user} onLeave={leave} />
  return <NotOwnerScreen email={session.user.email ?? ''} onClaimed={checkSeat} onLeave={leave} />
}
