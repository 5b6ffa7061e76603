/*
 * Draws the ads grouped by placement, with one button per placement for adding an ad, and lets the
 * operator reorder, hide, show, edit and delete them. It keeps no state of its own: the ads come
 * from the parent in display order, and every row also receives the group it stands in. Adding and
 * editing are handed up through callbacks, while moves, toggles and deletions are Supabase
 * requests passed to `changeList` together with `reload`. What a row shows therefore follows the
 * parent's data, not the click itself.
 */
import { ChevronDown, ChevronUp, Eye, EyeOff, Pencil, Plus, Trash2 } from 'lucide-react'
import { AdCanvas } from '../../foundation/ads/AdCanvas'
import { AD_PLACEMENTS } from '../../foundation/ads/placedAds'
import { supabase } from '../../foundation/backend/client'
import type { PlacedAd } from '../../foundation/backend/schema'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { Outline } from '../../foundation/kit/screens/Outline'
import { cardCls, compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { wholeCodes } from '../../foundation/text/wholeCodes'
import { adState } from './adState'
import { checkerCls } from './designControls'
import { changeList, moveInList } from './handOrder'
import { AD_PLACEMENT_LABELS } from './labels'
import { studioText } from './texts'

interface AdListProps {
  /** In the order in which they are shown; null until they were read. */
  ads: PlacedAd[] | null
  /**
   * Read only while `ads` is null: true then gives the retry screen, false the outline. Once there
   * is a list, this flag changes nothing.
   */
  failed: boolean
  onAdd: (placement: PlacedAd['placement']) => void
  onEdit: (ad: PlacedAd) => void
  /**
   * Serves two purposes: the retry button of the failed screen, and the refresh handed to
   * `changeList` with each change of a row.
   */
  reload: () => Promise<void>
}

/** The operator's ads by the places where they are shown. */
export function AdList({ ads, failed, onAdd, onEdit, reload }: AdListProps) {
  const { lang } = useLanguage()
  // An empty array is truthy and passes this check, so "no ads yet" is told apart from "not read
  // yet" and still gets the add buttons.
  if (!ads) return failed ? <NotLoaded id="ads" onRetry={reload} /> : <Outline />
  return (
    <>
      <section className={`${cardCls} grid gap-3 p-4`}>
        <p className="text-slate-600 text-sm leading-6">{studioText(lang, 'intro')}</p>
        <div className="flex flex-wrap gap-2">
          {AD_PLACEMENTS.map(placement => (
            <button
              key={placement}
              type="button"
              data-testid={`ad-new-${placement}`}
              onClick={() => onAdd(placement)}
              className={secondaryBtnCls}
            >
              <Plus aria-hidden className="size-4" />
              {AD_PLACEMENT_LABELS[placement][lang]}
            </button>
          ))}
        </div>
      </section>
      {ads.length === 0 && (
        <p data-testid="ad-empty" className="py-8 text-center text-slate-600 text-sm">
          {studioText(lang, 'no_ads')}
        </p>
      )}
      {AD_PLACEMENTS.map(placement => {
        // `filter` keeps the order of `ads`, so a group needs no sorting here. Its length is also
        // the number shown in the heading.
        const placed = ads.filter(ad => ad.placement === placement)
        // A placement without ads gets no heading. With no ads at all, every group drops out and
        // just the `no_ads` line remains below the buttons.
        if (placed.length === 0) return null
        return (
          <section key={placement} className={`${cardCls} p-4`}>
            <h2 className="mb-2 font-semibold text-slate-900">
              {AD_PLACEMENT_LABELS[placement][lang]} ({placed.length})
            </h2>
            <ul className="divide-y divide-slate-100">
              {placed.map((ad, at) => (
                <AdRow key={ad.id} ad={ad} at={at} placed={placed} onEdit={onEdit} reload={reload} />
              ))}
            </ul>
          </section>
        )
      })}
    </>
  )
}

interface AdRowProps extends Pick<AdListProps, 'onEdit' | 'reload'> {
  ad: PlacedAd
  /**
   * Index within `placed`, not within the whole list: the first ad of the second group has 0 here.
   */
  at: number
  placed: PlacedAd[]
}

function AdRow({ ad, at, placed, onEdit, reload }: AdRowProps) {
  const { lang } = useLanguage()

  // Supabase request builders are thenables that send nothing until they are awaited, hence
  // `PromiseLike`. Building one in a click handler has no effect unless it goes through here.
  const change = (step: PromiseLike<{ error: unknown }>) => changeList(step, reload)

  async function move(by: 1 | -1) {
    const moved = moveInList(placed, at, by)
    // The comparison is by reference: when `moveInList` hands back the same array, nothing is
    // sent. Otherwise the ids of the whole group go out in their new order, so [a, b, c] with b
    // moved up is sent as b, a, c.
    if (moved !== placed) await change(supabase.rpc('arrange_ads', { p_ids: moved.map(({ id }) => id) }))
  }

  // Doubles as a text key for `studioText`, so a new state also needs a text of its own.
  const state = adState(ad)
  // The icon shows what a click will do, not how things are: an active ad gets the crossed-out
  // eye, matching the name `hide`. The capital letter is needed, since JSX takes lower-case names
  // for HTML tags.
  const Toggle = ad.active ? EyeOff : Eye
  // The dates are forced left to right so that the start stays before the arrow in Arabic too;
  // with an end date alone, the text begins with the arrow. The toggle writes the opposite of the
  // loaded `ad.active`, so the row must be reloaded before another click can reverse it.
  return (
    <li data-testid={`ad-row-${ad.id}`} className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
      <div className={`${checkerCls} w-44 shrink-0 overflow-hidden rounded-lg`}>
        <AdCanvas design={ad.design} lang={lang} animate={false} />
      </div>
      <div className="min-w-40 grow">
        <p className="break-words font-medium text-slate-900 text-sm">
          {wholeCodes(ad.title) || studioText(lang, 'untitled')}
        </p>
        <p className={`text-sm ${state === 'visible' ? 'text-emerald-800' : 'text-slate-500'}`}>
          {studioText(lang, state)}
          {(ad.starts_on || ad.ends_on) && (
            <>
              {' · '}
              <bdi dir="ltr" className="whitespace-nowrap">
                {ad.starts_on}
                {ad.ends_on && ` → ${ad.ends_on}`}
              </bdi>
            </>
          )}
        </p>
      </div>
      <div className="flex gap-1">
        <StepButton testId={`ad-up-${ad.id}`} name={studioText(lang, 'up')} onStep={() => move(-1)}>
          <ChevronUp aria-hidden className="size-4" />
        </StepButton>
        <StepButton testId={`ad-down-${ad.id}`} name={studioText(lang, 'down')} onStep={() => move(1)}>
          <ChevronDown aria-hidden className="size-4" />
        </StepButton>
        <StepButton
          testId={`ad-toggle-${ad.id}`}
          name={studioText(lang, ad.active ? 'hide' : 'show')}
          onStep={() => change(supabase.from('ads').update({ active: !ad.active }).eq('id', ad.id))}
        >
          <Toggle aria-hidden className="size-4" />
        </StepButton>
        <StepButton testId={`ad-edit-${ad.id}`} name={studioText(lang, 'edit')} onStep={async () => onEdit(ad)}>
          <Pencil aria-hidden className="size-4" />
        </StepButton>
        <RowConfirmButton
          icon={Trash2}
          look={`${secondaryBtnCls} ${compactBtnCls}`}
          testId={`ad-del-${ad.id}`}
          label={studioText(lang, 'delete')}
          question={studioText(lang, 'delete_ad')}
          onConfirm={() => change(supabase.from('ads').delete().eq('id', ad.id))}
        />
      </div>
    </li>
  )
}
