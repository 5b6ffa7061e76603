/*
 * Shows one category of the feed, loaded from the server. The category comes out of the view's
 * name, selects both the query and the look of the page, and goes on to each FeedCard. Once data
 * has arrived, the parent is told through onChanged.
 */
import { useEffect } from 'react'
import { FEED_CATEGORIES, type FeedCategory } from '../feedCategories'
import { Loaded } from '../Loaded'
import { NothingHere } from '../listPieces'
import { ServiceHeader } from '../pieces'
import type { ServiceProps } from '../serviceProps'
import { useMobileData } from '../useMobileData'
import { FeedCard } from './FeedCard'
import type { FeedItem } from './feedItem'

/** What the company tells in one category. Whoever opens it has seen it. */
export function FeedList({
  view,
  onBack,
  onAuthFail,
  onChanged,
}: Pick<ServiceProps, 'view' | 'onBack' | 'onAuthFail' | 'onChanged'>) {
  // 'feed:jobs' gives 'jobs'. The cast checks nothing, so the rest of the name must be a key of
  // FEED_CATEGORIES, or the destructuring below throws.
  const category = view.slice('feed:'.length) as FeedCategory
  const feed = useMobileData<{ items: FeedItem[] }>('feed', onAuthFail, { cat: category })
  const { title, empty, Icon, colour } = FEED_CATEGORIES[category]

  useEffect(() => {
    // Runs again whenever onChanged is a new function, so the parent should keep its identity
    // stable.
    if (feed.data) onChanged()
  }, [feed.data, onChanged])

  return (
    <div className="space-y-4">
      <ServiceHeader title={title} onBack={onBack}>
        <Icon aria-hidden style={{ color: colour }} className="size-6 shrink-0" />
      </ServiceHeader>
      <Loaded from={feed}>
        {({ items }) =>
          items.length === 0 ? (
            <NothingHere Icon={Icon}>{empty}</NothingHere>
          ) : (
            <ul className="space-y-3">
              {items.map(item => (
                <FeedCard key={item.id} category={category} item={item} />
              ))}
            </ul>
          )
        }
      </Loaded>
    </div>
  )
}
