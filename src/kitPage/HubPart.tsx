/*
 * Shows the pictures and data cards of the hub, with one card for each situation: filled, empty,
 * loading and failed. The pictures follow ART_KEYS, so a key added there appears here without
 * further work.
 */
import { ClipboardList } from 'lucide-react'
import { ART_KEYS } from '../foundation/collaboration/art'
import { HubArt, HubDataCard, HubEmptyState, ShowMoreList } from '../foundation/collaboration/cards'
import { Sample } from './Sample'
import { useSay } from './useSay'

export function HubPart() {
  const say = useSay()
  // Shared by the four cards, so that they differ only in content and state.
  const title = say('طلباتي', 'My requests')
  // The list has four items against a limit of three, one more than fits, so there is something
  // left to show. The last two cards come from state objects, where loading decides both the React
  // key and the test id: true gives kit-hub-loading, false gives kit-hub-failed. A third state
  // would repeat one of these keys and needs another way to tell them apart. Their children are
  // null because the state is what is on display.
  return (
    <>
      <Sample ar="الصور" en="Pictures">
        <div className="flex flex-wrap gap-4">
          {ART_KEYS.map(key => (
            <figure key={key} className="grid justify-items-center gap-1 text-slate-600 text-xs">
              <HubArt name={key} className="size-20" />
              <figcaption dir="ltr">{key}</figcaption>
            </figure>
          ))}
        </div>
      </Sample>
      <Sample ar="البطاقات" en="Cards">
        <div className="grid gap-4 lg:grid-cols-2 xl:grid-cols-4">
          <HubDataCard testId="kit-hub-list" title={title} icon={ClipboardList} about="requests">
            <ShowMoreList items={['1', '2', '3', '4']} limit={3} testId="kit-hub-more">
              {number => (
                <p key={number} className="py-3">
                  {say('طلب', 'Request')} {number}
                </p>
              )}
            </ShowMoreList>
          </HubDataCard>
          <HubDataCard testId="kit-hub-empty" title={title} icon={ClipboardList} about="people">
            <HubEmptyState text={say('لا توجد طلبات بعد', 'No requests yet')} art="empty/empty" />
          </HubDataCard>
          {[
            { loading: true, failed: false, retry: () => {} },
            { loading: false, failed: true, retry: () => {} },
          ].map(state => (
            <HubDataCard
              key={String(state.loading)}
              testId={`kit-hub-${state.loading ? 'loading' : 'failed'}`}
              title={title}
              icon={ClipboardList}
              about="news"
              state={state}
            >
              {null}
            </HubDataCard>
          ))}
        </div>
      </Sample>
    </>
  )
}
