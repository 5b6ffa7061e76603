/*
 * Puts the signed-in workspace together in two stages: a waiting screen starts home's queries,
 * then a timer swaps it for the frame. The frame works out the access of the current person, feeds
 * the permitted views to the navigation and publishes both, with the actions built on them,
 * through WorkspaceContext. Dialog and meeting state is held here because those parts are mounted
 * beside AppFrame, while screens open them through functions in the context. Flags of the tenant
 * context decide which request form, team features and exchange rates are switched on.
 */
import type { Session } from '@supabase/supabase-js'
import { type ReactNode, useCallback, useEffect, useMemo, useState } from 'react'
import { useResolveUserAccess } from '../../foundation/access/scopes'
import { mayShow, type ViewKey } from '../../foundation/access/views'
import { Checking } from '../../foundation/auth/Checking'
import { supabase } from '../../foundation/backend/client'
import type { Meeting } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useHubToday } from '../../foundation/collaboration/useHubToday'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { moduleScreen } from '../../foundation/kit/screens/moduleScreen'
import { DialogBoundary, ScreenBoundary } from '../../foundation/kit/screens/ScreenBoundary'
import { useStore } from '../../foundation/store'
import { FxContext } from '../../foundation/tax/FxContext'
import { HOME_TEXTS } from '../../foundation/text/dictionaries/home'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { addTexts } from '../../foundation/text/frameDictionary'
import { useLanguage } from '../../foundation/text/language'
import { OWNER_NAME } from '../../foundation/text/names'
import { type ActingEmployee, type Workspace, WorkspaceContext } from '../../foundation/workspace'
import { joinMeeting } from '../../requests/meetings/joinMeeting'
import { TeamNews } from '../../requests/messenger/teamNews'
import { payoutQuestion } from '../../requests/payout'
import { TeamMount } from '../../requests/TeamMount'
import { useFirstRequestTypes } from '../../requests/useFirstRequestTypes'
import { useHomeFigures } from '../hub/useHomeFigures'
import { navigationText } from '../navigation/texts'
import { AppFrame } from './AppFrame'
import { CompanyContextProvider } from './CompanyContextProvider'
import { useBackProtocol } from './useBackProtocol'
import { useKeptRights } from './useKeptRights'
import { useNavigation } from './useNavigation'
import { useRequestEvents } from './useRequestEvents'

// Runs while the module loads, so the texts are registered before any component here renders.
addTexts(HOME_TEXTS)

const AdminRequestMount = moduleScreen(() => import('../../hr/requests/AdminRequestMount'), 'AdminRequestMount')
const PayoutDialog = moduleScreen(() => import('../../requests/PayoutDialog'), 'PayoutDialog', null)

interface WorkspaceRootProps {
  session: Session
  isPlatformOwner: boolean
  isAdmin: boolean
  /**
   * Null when no employee is acting; the actor's name then falls back to OWNER_NAME.
   */
  acting: ActingEmployee | null
  lock: () => void
  /** Somebody would have to unlock the page again. */
  canLock: boolean
  signOut: () => Promise<void>
}

/**
 * Everything behind the gates. What home shows first is asked for before the frame is drawn, which takes as long as the
 * answer.
 */
export function WorkspaceRoot(props: WorkspaceRootProps) {
  const [asked, setAsked] = useState(false)
  // Called above the switch, so what the hook holds survives the change from HomeAhead to the
  // frame. Its result is spread after the props and therefore wins over props of the same name.
  const rights = useKeptRights(props)
  return asked ? (
    <WorkspaceFrame {...props} {...rights} />
  ) : (
    <HomeAhead isAdmin={props.isAdmin} onAsked={() => setAsked(true)} />
  )
}

/**
 * Shows the waiting screen and reports back from a zero-delay timer, so the effects of the two
 * hooks have run before the frame is rendered. The void keeps the timer's id from reaching React,
 * which accepts only a cleanup function or undefined from an effect.
 */
function HomeAhead({ isAdmin, onAsked }: { isAdmin: boolean; onAsked: () => void }) {
  useHubToday()
  useHomeFigures(isAdmin)
  // Drawing would hold up the questions, too, if it followed at once.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, after the questions
  useEffect(() => void setTimeout(onAsked), [])
  return <Checking />
}

/** The rights and the ways around, handed to the frame and the screens. */
function WorkspaceFrame({ session, isPlatformOwner, isAdmin, acting, lock, canLock, signOut }: WorkspaceRootProps) {
  const { t, lang } = useLanguage()
  const { user } = session
  // Compared with true, as are the other flags below, so a value that is still null or undefined
  // counts as off.
  const scoped = useStore(tenantContext, context => context.scoped === true)
  const access = useResolveUserAccess({ isOwner: isPlatformOwner, isAdmin, staff: acting })
  const navigation = useNavigation(access.views)
  const { view, goTab, forceView } = navigation
  const workflowReady = useStore(tenantContext, context => context.req === true)
  /** The request form of companies without the workflow: the type to start with, if one was chosen. */
  const [olderRequest, setOlderRequest] = useState<{ type: string | null } | null>(null)
  // The function that settles the open payout question, undefined while none is asked. Its
  // presence alone mounts the dialog further down, and closing the boundary around it answers
  // null.
  const answerPayout = useStore(payoutQuestion, ({ asked }) => asked?.answer)
  const hubReady = useStore(tenantContext, context => context.p4c === true)
  const [writing, setWriting] = useState(false)
  const [planning, setPlanning] = useState(false)
  /** The meeting that is held within the page. */
  const [joined, setJoined] = useState<Meeting | null>(null)

  const submitNew = useCallback(
    (type: string | null) => {
      // Without a chosen type the tab receives true instead of null, so newType still says that a
      // new request is wanted. The older form wraps the type in an object for the same reason: {
      // type: null } is an open dialog, plain null a closed one.
      if (workflowReady) goTab('requests', { newType: type ?? true })
      else setOlderRequest({ type })
    },
    [workflowReady, goTab],
  )

  // A refusal to discard unsaved input stops everything. Locking comes before the await, so it
  // doesn't depend on the sign-out succeeding.
  const signOutAll = useCallback(async () => {
    if (!confirmDiscard()) return
    lock()
    await signOut()
  }, [lock, signOut])

  useBackProtocol(true, {
    atHome: view === 'hub',
    goHome: () => forceView('hub'),
    confirmExit: () => window.confirm(t('confirm_exit_app')),
    signOut: signOutAll,
  })

  // An empty name falls back as well, which ?? would not do.
  const actorName = acting?.name || OWNER_NAME
  useRequestEvents(actorName)
  useFirstRequestTypes(isAdmin)

  // A view whose right was withdrawn gives way to one that is left.
  useEffect(() => {
    // With access.views at ['tasks', 'hub'] and a withdrawn view open, 'tasks' is shown; with an
    // empty list it is 'hub'. The notice below still names the withdrawn view, because view keeps
    // its value until the next render.
    if (mayShow(view, access.views)) return
    forceView((access.views[0] as ViewKey | undefined) ?? 'hub')
    showToast(fillTemplate(navigationText(lang, 'withdrawn'), { name: t(`nav_${view}`) }), 'info')
  }, [access.views, view, forceView, t, lang])

  // Memoized because a new object would re-render every consumer of the context. The state setters
  // used inside are stable and need no place among the dependencies. The lock is null when nobody
  // would have to unlock, and otherwise asks about unsaved input first.
  const workspace = useMemo(
    (): Workspace => ({
      user,
      isAdmin,
      access,
      acting,
      actorName,
      navigation: { ...navigation, submitNew },
      openMessages: () => setWriting(true),
      openScheduler: () => setPlanning(true),
      // The inner call is the imported function, not this property. The meeting is kept in state
      // only if that function calls back; otherwise nothing is mounted within the page.
      joinMeeting: meeting => joinMeeting(meeting, () => setJoined(meeting)),
      lock: canLock ? () => confirmDiscard() && lock() : null,
      signOutAll,
    }),
    [user, isAdmin, access, acting, actorName, navigation, submitNew, lock, canLock, signOutAll],
  )

  // The dialogs and team parts lie inside WorkspaceContext but outside the company and currency
  // providers, so they can't read those contexts from here. Each group has its own boundary;
  // TeamNews and TeamMount share one and disappear together if either fails.
  return (
    <WorkspaceContext value={workspace}>
      <CompanyContextProvider session={session} client={supabase} enabled={scoped}>
        <CurrencyRates>
          <AppFrame />
        </CurrencyRates>
      </CompanyContextProvider>
      <Modal open={olderRequest !== null} title={t('submit_online_request')} onClose={() => setOlderRequest(null)}>
        <ScreenBoundary>
          <AdminRequestMount initialType={olderRequest?.type} />
        </ScreenBoundary>
      </Modal>
      {answerPayout && (
        <DialogBoundary onClose={() => answerPayout(null)}>
          <PayoutDialog />
        </DialogBoundary>
      )}
      {hubReady && (
        <ScreenBoundary instead={null}>
          <TeamNews />
          <TeamMount
            writing={writing}
            onWritten={() => setWriting(false)}
            planning={planning}
            onPlanned={() => setPlanning(false)}
            joined={joined}
            onLeave={() => setJoined(null)}
          />
        </ScreenBoundary>
      )}
    </WorkspaceContext>
  )
}

/** Gives the forms of foreign documents the company's exchange rates, for all of them alike. */
function CurrencyRates({ children }: { children: ReactNode }) {
  const enabled = useStore(tenantContext, context => context.fx === true)
  const { rows: rates, insertRow: saveRate } = useSharedTable('exchange_rates')
  // Keeps the same object until one of the three changes, so forms reading the rates don't
  // re-render along with this component.
  const fx = useMemo(() => ({ enabled, rates, saveRate }), [enabled, rates, saveRate])
  return <FxContext value={fx}>{children}</FxContext>
}
