/*
 * Adds, adjusts and removes the stickers of one offer card. The list belongs to the parent, and
 * every action builds a complete new list and hands it to `onChange`, leaving the old one
 * untouched. New stickers come from `withSticker`; the controls of a row replace one entry at its
 * position. Elements of another type get no row but stay in the list that is passed on.
 */
import { Trash2 } from 'lucide-react'
import type { AdElement } from '../../foundation/ads/design'
import { Sticker3d } from '../../foundation/ads/Sticker3d'
import { STICKER_KINDS, STICKER_LABELS } from '../../foundation/ads/stickers'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { iconBtnCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { MAX_OFFER_CARD_STICKERS, withSticker } from './cardDesign'
import { ColorField, RangeRow } from './designControls'
import { AD_ENTRANCE_LABELS } from './labels'
import { cardText, studioText } from './texts'

interface CardStickersProps {
  /** Of the card. */
  id: string
  els: AdElement[]
  /**
   * Receives the whole list, not a difference, and must bring it back as `els`: the next change
   * starts from the list that was rendered last.
   */
  onChange: (els: AdElement[]) => void
}

/** The stickers that lie over an offer card. */
export function CardStickers({ id, els, onChange }: CardStickersProps) {
  const { lang } = useLanguage()
  // Adding has no check of its own here; whatever `withSticker` returns is passed on. The maximum
  // in the heading is the constant exported beside that function.
  return (
    <section data-testid={`oc-stickers-${id}`} className="mt-3 rounded-lg border border-slate-200 p-3">
      <h4 className="font-medium text-slate-700 text-sm">
        {fillTemplate(cardText(lang, 'stickers'), { n: MAX_OFFER_CARD_STICKERS })}
      </h4>
      <div className="my-2 flex flex-wrap gap-1">
        {STICKER_KINDS.map(kind => (
          <button
            key={kind}
            type="button"
            data-testid={`oc-addst-${kind}-${id}`}
            title={STICKER_LABELS[kind][lang]}
            aria-label={STICKER_LABELS[kind][lang]}
            onClick={() => onChange(withSticker(els, kind))}
            className={`${iconBtnCls} size-10! grid-cols-[1.6rem]`}
          >
            <Sticker3d kind={kind} />
          </button>
        ))}
      </div>
      {els.map((sticker, at) => {
        // Cards have nothing else in them; what came from elsewhere stays as it is.
        if (sticker.t !== 'sticker3d') return null
        // `at` counts in the full list, skipped elements included, which is why they are passed
        // over inside `map` and not filtered out beforehand. With another element at 0 and a
        // sticker at 1, `set({ x: 20 })` replaces entry 1 and keeps entry 0 as the same object.
        const set = (changes: Partial<typeof sticker>) => onChange(els.with(at, { ...sticker, ...changes }))
        // The field and the test id are separate arguments because they differ: `w` is captioned
        // as the size and has the test id part `stw`. Limiting `field` to these four names keeps
        // `sticker[field]` a number.
        const range = (field: 'x' | 'y' | 'w' | 'r', caption: string, min: number, max: number, testId: string) => (
          <RangeRow
            caption={caption}
            value={sticker[field]}
            min={min}
            max={max}
            onChange={value => set({ [field]: value })}
            testId={`oc-${testId}-${id}-${at}`}
          />
        )
        // The key is the sticker's id, not its position, so the rows below a deleted one keep
        // their own inputs. Deleting compares object identity, which works because `sticker` comes
        // straight out of `els`; exactly that entry goes, and the others keep their order.
        return (
          <div key={sticker.id} data-testid={`oc-st-${id}-${at}`} className="border-slate-200 border-t py-3">
            <div className="mb-2 flex flex-wrap items-center gap-3 text-slate-700 text-sm">
              <span className="w-7">
                <Sticker3d kind={sticker.kind} fill={sticker.fill} />
              </span>
              <span className="grow">{STICKER_LABELS[sticker.kind][lang]}</span>
              <ColorField
                value={sticker.fill}
                name={studioText(lang, 'colour')}
                onChange={fill => set({ fill })}
                testId={`oc-stc-${id}-${at}`}
              />
              <span>
                <ChoiceSelect
                  aria-label={cardText(lang, 'motion')}
                  choices={AD_ENTRANCE_LABELS}
                  value={sticker.anim}
                  onChoose={anim => set({ anim })}
                  data-testid={`oc-stm-${id}-${at}`}
                />
              </span>
              <button
                type="button"
                data-testid={`oc-delst-${id}-${at}`}
                title={studioText(lang, 'delete')}
                aria-label={studioText(lang, 'delete')}
                onClick={() => onChange(els.filter(element => element !== sticker))}
                className={iconBtnCls}
              >
                <Trash2 aria-hidden className="size-4" />
              </button>
            </div>
            <div className="grid gap-x-8 md:grid-cols-2">
              {range('x', cardText(lang, 'x'), 0, 100, 'stx')}
              {range('y', cardText(lang, 'y'), 0, 100, 'sty')}
              {range('w', cardText(lang, 'size'), 8, 60, 'stw')}
              {range('r', studioText(lang, 'rotate'), -90, 90, 'str')}
            </div>
          </div>
        )
      })}
    </section>
  )
}
