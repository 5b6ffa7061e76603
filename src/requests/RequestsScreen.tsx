import { ClipboardList, Plus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { mayOpenTab, type TabKey, tabsOf } from '../foundation/access/tabs'
import type { RequestType } from '../foundation/backend/schema'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { Notice } from '../foundation/kit/notices/Notice'
import { lazyScreen } from '../foundation/kit/screens/lazyScreen'
import { ModuleWorkspace } from '../foundation/kit/screens/ModuleWorkspace'
import { NotLoaded } from '../foundation/kit/screens/NotLoaded'
import { peekNavHint } from '../foundation/kit/screens/navHints'
import { PageHeading } from '../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../foundation/kit/screens/ScreenLoading'
import { useNavHint } from '../foundation/kit/screens/useNavHint'
import { primaryBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import type { LetterheadSettings } from '../foundation/paper/reportSpec'
import { fillCounts } from '../foundation/text/fillCounts'
import { useLanguage } from '../foundation/text/language'
import type { RequestActions, RequestsInbox } from './answers'
import { ApprovalVerifyForm } from './approval/ApprovalVerifyForm'
import { RequestsDashboard } from './dashboard/RequestsDashboard'
import { OpenedRequest } from './detail/OpenedRequest'
import { FulfilmentPanel } from './lists/FulfilmentPanel'
import { RequestList } from './lists/RequestList'
import { NewRequestForm } from './newRequest/NewRequestForm'
import { OversightTab } from './oversight/OversightTab'
import { requestScreenText } from './screenTexts'
import { requestsText } from './texts'
import { RequestTypesTab } from './types/RequestTypesTab'
import { useRequestFigures } from './useRequestsData'
import type { RequestViewer } from './workflow'

type RequestsTab = TabKey<'requests'>

const MyAppActivation = lazyScreen(() => import('../phones/MyAppActivation'), 'MyAppActivation')

interface RequestsScreenProps {
  /** Null until the first answer. */
  inbox: Pick<RequestsInbox, 'counts' | 'info_id'> | null
  viewer: Pick<RequestViewer, 'isAdmin' | 'oversight' | 'approvalDepts'>
  types: { rows: RequestType[]; loading: boolean; onRetry?: () => void }
  /** The company records what was carried out. */
  tracksFulfilment: boolean
  settings: LetterheadSettings | null
  actions: RequestActions
  /** The code of an approval that a link brought. */
  initialCode: string
}

/** All requests of the company: filed, decided in order, carried out, and checked years later. */
export function RequestsScreen(props: RequestsScreenProps) {
  const { inbox, viewer, types, tracksFulfilment, settings, actions, initialCode } = props
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof requestScreenText>[1]) => requestScreenText(lang, key)

  const rights = ['requests', viewer.isAdmin && 'admin', viewer.oversight && 'requests.oversight'].filter(
    r => r !== false,
  )
  // Whoever decides on none finds his own among his others.
  const offers = { fulfil: tracksFulfilment, departments: viewer.isAdmin || viewer.approvalDepts.length > 0 }
  const tabs = tabsOf('requests').filter(
    one => mayOpenTab(one, rights) && (!Object.hasOwn(offers, one.key) || offers[one.key as keyof typeof offers]),
  )
  const [asked, setAsked] = useState(() => peekNavHint('requests')?.tab ?? (initialCode && 'verify'))
  const { key: tab, [lang]: heading } = tabs.find(({ key }) => key === asked) ?? tabs[0]
  const [openId, setOpenId] = useState<string>()
  /** The form of a new request, with the type that was asked for. */
  const [form, setForm] = useState<{ type?: string }>()
  useNavHint('requests', hint => {
    if (hint.tab) setAsked(hint.tab)
    if (hint.openId) setOpenId(hint.openId)
    if (hint.newType) setForm({ type: hint.newType === true ? undefined : hint.newType })
  })

  const newLabel = text('new_request')
  const newButton = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setForm({})} className={look}>
      <Plus aria-hidden className="size-4" />
      {newLabel}
    </button>
  )
  const waiting: Partial<Record<RequestsTab, number>> = {
    approvals: inbox?.counts.approvals,
    fulfil: inbox?.counts.fulfil,
  }
  const infos = inbox?.counts.info ?? 0
  const infoId = inbox?.info_id

  const list = (key: 'mine' | 'approvals' | 'all' | 'departments') => (
    <RequestList
      key={key}
      list={key}
      types={types.rows}
      newButton={(key === 'mine' || key === 'all') && newButton('req-new-first', secondaryBtnCls)}
      onOpen={setOpenId}
    />
  )
  const screens: Record<RequestsTab, () => ReactNode> = {
    dashboard: () => (
      <DashboardTab types={types.rows} awaiting={inbox?.counts.approvals ?? 0} onTab={setAsked} onOpen={setOpenId} />
    ),
    mine: () => list('mine'),
    approvals: () => list('approvals'),
    all: () => list('all'),
    departments: () => list('departments'),
    fulfil: () => <FulfilmentPanel types={types.rows} onOpen={setOpenId} onFulfil={actions.fulfill} />,
    oversight: () => (
      <OversightTab allowed={viewer.oversight} types={types.rows} settings={settings} onOpen={setOpenId} />
    ),
    settings: () => (
      <RequestTypesTab types={types.rows} loading={types.loading} onRetry={types.onRetry} onSave={actions.saveType} />
    ),
    verify: () => <ApprovalVerifyForm initialCode={initialCode} onVerify={actions.verify} />,
    myapp: () => <MyAppActivation />,
  }
  // The others have a filled button of their own, or none to fill.
  const headed = ['dashboard', 'mine', 'approvals', 'all', 'departments', 'fulfil'].includes(tab)
  const [first, ...others] = tabs.map(one => ({ key: one.key, label: one[lang], badge: waiting[one.key] }))

  return (
    <div data-testid="requests-screen">
      <ModuleWorkspace
        testId="req"
        icon={ClipboardList}
        title={requestsText(lang, 'title')}
        subtitle={text('sub')}
        actions={headed ? [] : [{ label: newLabel, icon: Plus, onClick: () => setForm({}) }]}
        branches={[{ key: 'requests', label: requestsText(lang, 'title'), tabs: [first, ...others] }]}
        tab={tab}
        onTab={setAsked}
      >
        {headed && <PageHeading title={heading} actions={newButton('req-new', primaryBtnCls)} />}
        <div className="grid grid-cols-1 gap-3">
          {infos > 0 && infoId && (
            <Notice
              tone="warn"
              testId="req-info-banner"
              action={
                <button
                  type="button"
                  data-testid="req-info-open"
                  onClick={() => {
                    setAsked('mine')
                    setOpenId(infoId)
                  }}
                  className="shrink-0 cursor-pointer font-medium underline"
                >
                  {text('open')}
                </button>
              }
            >
              {fillCounts(text('info_banner'), { n: infos })}
            </Notice>
          )}
          {screens[tab]()}
        </div>
      </ModuleWorkspace>
      <Modal open={Boolean(form)} title={newLabel} onClose={() => setForm(undefined)}>
        {form && <NewRequestForm types={types.rows} initialType={form.type} onCreate={actions.create} />}
      </Modal>
      {openId && (
        <OpenedRequest
          key={openId}
          id={openId}
          oversight={viewer.oversight}
          settings={settings}
          actions={actions}
          onClose={() => setOpenId(undefined)}
        />
      )}
    </div>
  )
}

type DashboardTabProps = Omit<Parameters<typeof RequestsDashboard>[0], 'figures'>

function DashboardTab(props: DashboardTabProps) {
  const { figures, failed, retry } = useRequestFigures('requests_dashboard', {})
  if (figures) return <RequestsDashboard figures={figures} {...props} />
  return failed ? <NotLoaded id="req-dashboard" onRetry={retry} /> : <ScreenLoading />
}
