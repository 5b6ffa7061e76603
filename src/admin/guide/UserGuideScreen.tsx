/*
 * Holds the guide together: a heading, a tab bar and the panel of the selected tab. The panels
 * come and go with their tabs, so whatever has to outlast a switch is state of this screen and is
 * passed down. Wishes from the panels meet in `askFor`, which fills in the request form and opens
 * it. The tab bar and the buttons change tabs through `openTab`, which guards unsaved input.
 */
import { useState } from 'react'
import type { ViewKey } from '../../foundation/access/views'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { BrandLogo } from '../../foundation/kit/brand'
import type { ScreenHint } from '../../foundation/kit/screens/navHints'
import { PageBody } from '../../foundation/kit/screens/PageHeading'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { APP_VERSION, RELEASE_MONTH } from '../../foundation/reference/publisher'
import { useLanguage } from '../../foundation/text/language'
import { MyServiceRequests } from '../serviceRequests/MyServiceRequests'
import { ServiceRequestForm } from '../serviceRequests/ServiceRequestForm'
import type { ServiceRequestDraft } from '../serviceRequests/serviceRequest'
import { AdditionsPanel } from './AdditionsPanel'
import { DepartmentsPanel } from './DepartmentsPanel'
import { OffersPanel } from './OffersPanel'
import { QuickStartPanel } from './QuickStartPanel'
import { SupportPanel } from './SupportPanel'
import { guideText } from './texts'

/**
 * The order is that of the tab bar. Each key also names the label in the guide's texts and ends
 * the test id, as in `guide-tab-more`. A new key needs its text and a branch in the page body, or
 * its tab stays empty.
 */
const GUIDE_TABS = ['depts', 'start', 'more', 'request', 'mine', 'support'] as const
type GuideTabKey = (typeof GUIDE_TABS)[number]

interface UserGuideScreenProps {
  go: (view: ViewKey, hint?: ScreenHint) => void
  allowedViews: readonly string[]
  /**
   * Goes to the request form and the support panel; may be empty.
   */
  company: string
}

/** Explains the departments, leads to their services, and takes what users miss to the operators. */
export function UserGuideScreen({ go, allowedViews, company }: UserGuideScreenProps) {
  const { lang } = useLanguage()
  const [tab, setTab] = useState<GuideTabKey>('depts')
  // Kept here because the departments panel is unmounted on other tabs: a user who comes back
  // finds the search as it was.
  const [query, setQuery] = useState('')
  /** The departments that the user unfolded. */
  const [unfolded, setUnfolded] = useState<string[]>([])
  // Null until the first wish. It isn't cleared afterwards, so the request button in the heading
  // opens the form with the last one.
  const [prefill, setPrefill] = useState<Pick<ServiceRequestDraft, 'kind' | 'title'> | null>(null)
  // Goes up by one with each request sent, and reaches the list of requests as `refresh`.
  const [requestsSent, setRequestsSent] = useState(0)

  function openTab(next: GuideTabKey) {
    // The order matters: a click on the current tab ends here before the user is asked about
    // unsaved input. If the user wants to keep that input, the tab stays.
    if (next === tab || !confirmDiscard()) return
    setTab(next)
    // Otherwise a new panel would appear at the depth to which the last one was scrolled.
    window.scrollTo(0, 0)
  }

  // Both changes happen in one click, so React renders them together and the form mounts with the
  // wish already in `prefill`.
  function askFor(wish: Pick<ServiceRequestDraft, 'kind' | 'title'>) {
    setPrefill(wish)
    openTab('request')
  }

  return (
    <div className="mx-auto grid max-w-5xl grid-cols-1 gap-4">
      <header className="flex flex-wrap items-center gap-x-5 gap-y-3">
        <BrandLogo h={44} tone="dark" />
        <div className="min-w-0 grow basis-60">
          <h1 className="text-xl font-semibold leading-7 text-slate-900">{guideText(lang, 'title')}</h1>
          <p className="text-sm leading-6 text-slate-600">
            {guideText(lang, 'subtitle')}
            <span className="max-sm:hidden"> · </span>
            <bdi dir="ltr" className="whitespace-nowrap max-sm:block max-sm:rtl:text-right">
              {APP_VERSION} · {RELEASE_MONTH}
            </bdi>
          </p>
        </div>
        {tab !== 'request' && (
          <button
            type="button"
            data-testid="guide-request"
            onClick={() => openTab('request')}
            className={primaryBtnCls}
          >
            {guideText(lang, 'request')}
          </button>
        )}
      </header>
      <TabBar
        label={guideText(lang, 'title')}
        testId="guide-tab"
        tabs={GUIDE_TABS.map(key => ({ key, label: guideText(lang, key) }))}
        selected={tab}
        onSelect={key => openTab(key as GuideTabKey)}
      />
      <PageBody>
        {tab === 'depts' && (
          <DepartmentsPanel
            allowedViews={allowedViews}
            query={query}
            onQuery={setQuery}
            unfolded={unfolded}
            onUnfolded={setUnfolded}
            onGo={go}
            onAsk={askFor}
          />
        )}
        {tab === 'start' && <QuickStartPanel />}
        {tab === 'more' && (
          <>
            <OffersPanel onPick={() => openTab('request')} />
            <AdditionsPanel onAsk={askFor} />
          </>
        )}
        {tab === 'request' && (
          <ServiceRequestForm prefill={prefill} company={company} onSent={() => setRequestsSent(requestsSent + 1)} />
        )}
        {tab === 'mine' && <MyServiceRequests refresh={requestsSent} />}
        {tab === 'support' && <SupportPanel company={company} />}
      </PageBody>
    </div>
  )
}
