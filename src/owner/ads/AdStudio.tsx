/*
 * Switches between three views: the list of ads, the offer cards, and an editor that takes the
 * place of both while an ad is open. The rows come from `useOwnerTable` and are put in order here;
 * the same `reload` serves the list and the editor after saving. Whether the editor shows depends
 * on `open` alone, which is filled either with a listed ad or with a newly made one.
 */
import { useState } from 'react'
import { AD_TEMPLATES } from '../../foundation/ads/starters'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import type { PlacedAd } from '../../foundation/backend/schema'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Notice } from '../../foundation/kit/notices/Notice'
import { PageBody } from '../../foundation/kit/screens/PageHeading'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { useConsoleText } from '../texts'
import { useOwnerTable } from '../useOwnerTable'
import { AdEditor, type OpenAd } from './AdEditor'
import { AdList } from './AdList'
import { inHandOrder, nextPlace } from './handOrder'
import { OfferCardsEditor } from './OfferCardsEditor'
import { studioText } from './texts'

const TABS = ['ads', 'cards'] as const

/** Where the operator designs what visitors and companies are shown: ads and offer cards. */
export function AdStudio() {
  const { lang } = useLanguage()
  const text = useConsoleText()
  const [tab, setTab] = useState<string>('ads')
  const [open, setOpen] = useState<OpenAd>()
  const { rows, loading, error, reload } = useOwnerTable('ads')
  // `toSorted` copies, so the rows held by the hook keep their own order. `add` relies on this
  // sorting.
  const ads = rows.toSorted(inHandOrder)

  // Stands below all hooks, since React needs the same hooks on every render. The chosen tab
  // survives, as this component stays mounted.
  if (open) {
    return (
      <AdEditor
        ad={open}
        onClose={() => {
          setOpen(undefined)
          window.scrollTo(0, 0)
        }}
        onSaved={reload}
      />
    )
  }

  function add(placement: PlacedAd['placement']) {
    // The list is sorted, so this is the ad shown last in its placement, or undefined for the
    // first one there.
    const last = ads.findLast(ad => ad.placement === placement)
    // Nothing is stored yet: the new ad exists in `open` alone, already with its id and its place
    // in the order.
    setOpen({ id: uid(), placement, design: AD_TEMPLATES[0].make(), sort: nextPlace(last) })
  }

  return (
    <div data-testid="ad-studio" className="grid min-w-0 grid-cols-1 gap-4">
      <TabBar
        label={text('nav_ads')}
        testId="ads-tab"
        tabs={TABS.map(key => ({ key, label: studioText(lang, `tab_${key}`) }))}
        selected={tab}
        onSelect={key => confirmDiscard() && setTab(key)}
      />
      <PageBody>
        {isNotEnabled(error) && (
          <Notice tone="warn" testId="ad-sql-notice">
            {studioText(lang, 'ads_missing')}
          </Notice>
        )}
        {tab === 'cards' ? (
          <OfferCardsEditor />
        ) : (
          !isNotEnabled(error) && (
            <AdList ads={loading ? null : ads} failed={error !== null} onAdd={add} onEdit={setOpen} reload={reload} />
          )
        )}
      </PageBody>
    </div>
  )
}
