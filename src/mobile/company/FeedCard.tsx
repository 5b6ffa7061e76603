/*
 * Draws one item of the company's feed as a list entry. The category picks the border colour and
 * decides which extra lines may appear, while feedFacts and feedLink work out the small facts and
 * the button from the same item. Parts without a value are left out, so a sparse item gives a
 * short card.
 */
import { Badge } from '../../foundation/kit/Badge'
import { FEED_CATEGORIES, type FeedCategory } from '../feedCategories'
import { CARD, SECONDARY } from '../pieces'
import { type FeedItem, feedFacts, feedLink, occasionText } from './feedItem'

export function FeedCard({ category, item }: { category: FeedCategory; item: FeedItem }) {
  const { title, person, requirements } = item
  // An empty string counts as missing here, so an item with body '' and a note shows the note.
  const text = item.body || item.description || item.note
  // The clock is read at each render, so the time left to a meeting is as old as the last render.
  const facts = feedFacts(category, item, Date.now())
  const link = feedLink(category, item)
  return (
    <li
      data-testid="feed-item"
      style={{ borderInlineStartColor: FEED_CATEGORIES[category].colour }}
      className={`${CARD} space-y-2 border-s-4`}
    >
      <h3 className="flex items-center gap-2 font-semibold">
        <span className="min-w-0 grow break-words">{title || person}</span>
        {item.emergency && <Badge tone="risk" text="طارئ" />}
        {item.new && <Badge tone="info" text="جديد" />}
      </h3>
      {category === 'celebrations' && person && (
        <p>
          {person} — {occasionText(item.occasion)}
        </p>
      )}
      {text && <p className="whitespace-pre-wrap break-words leading-7">{text}</p>}
      {category === 'jobs' && requirements && (
        <p className="whitespace-pre-wrap break-words text-sm">المتطلبات: {requirements}</p>
      )}
      {facts.length > 0 && (
        <ul className="flex flex-wrap gap-x-4 gap-y-1 text-sm text-slate-600">
          {facts.map(fact => (
            <li key={fact}>
              <bdi>{fact}</bdi>
            </li>
          ))}
        </ul>
      )}
      {link && (
        <a href={link.href} target="_blank" rel="noopener noreferrer" className={`${SECONDARY} w-full`}>
          {link.text}
        </a>
      )}
    </li>
  )
}
