/*
 * Edits the look of one offer card: its colours, heading size, font and bullet, inside a section
 * that starts folded. The style belongs to the parent; each control reports just the fields it
 * changed, and a preset reports a whole set of them at once.
 */
import { CARD_BULLET_GLYPHS, CARD_BULLETS, CARD_STYLE_PRESETS, type CardStyle } from '../../foundation/ads/cardStyle'
import { CheckField } from '../../foundation/forms/CheckField'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { cardStyleFromPreset } from './cardDesign'
import { ColorRow, EditorRow, RangeRow } from './designControls'
import { FontSelect } from './ElementInspector'
import { cardText } from './texts'

interface CardColoursProps {
  /** Of the card. */
  id: string
  style: CardStyle
  /**
   * The caller has to merge the changes into the style, since a colour field sends nothing but
   * itself.
   */
  onChange: (changes: Partial<CardStyle>) => void
}

export function CardColours({ id, style, onChange }: CardColoursProps) {
  const { lang } = useLanguage()
  // One field name does three jobs: it picks the value from the style, the caption from the card
  // texts and the test id. Calling `colour('c1')` reads `style.c1` and reports `{ c1: value }`, so
  // a new colour needs the same key in both the style and the texts.
  const colour = (field: 'c1' | 'c2' | 'hc' | 'bg' | 'pc' | 'tc' | 'bc') => (
    <ColorRow
      caption={cardText(lang, field)}
      value={style[field]}
      onChange={value => onChange({ [field]: value })}
      testId={`oc-${field}-${id}`}
    />
  )
  // A preset is combined with the card's present `els` by `cardStyleFromPreset`, and the result
  // goes out as one change. The bullet is looked up by position instead of by the option's text
  // value, which keeps its type: choosing the third option gives `CARD_BULLETS[2]`. This holds
  // because the options are drawn from that same array in the same order; an extra option at the
  // top would shift every choice by one. The card's id in the test ids keeps several cards on a
  // page apart.
  return (
    <details className="mt-3 rounded-lg border border-slate-200 p-3">
      <summary data-testid={`oc-colours-${id}`} className="cursor-pointer font-medium text-slate-700 text-sm">
        {cardText(lang, 'colours')}
      </summary>
      <div data-testid={`oc-themes-${id}`} className="my-3 flex flex-wrap gap-2">
        {CARD_STYLE_PRESETS.map(preset => (
          <button
            key={preset.key}
            type="button"
            data-testid={`oc-theme-${preset.key}-${id}`}
            onClick={() => onChange(cardStyleFromPreset(preset, style.els))}
            className={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            <span
              aria-hidden
              className="size-3.5 rounded-full"
              style={{ background: `linear-gradient(135deg, ${preset.colours.c1}, ${preset.colours.c2})` }}
            />
            {preset.label[lang]}
          </button>
        ))}
      </div>
      <div className="grid gap-x-8 md:grid-cols-2">
        {colour('c1')}
        {colour('c2')}
        {colour('hc')}
        <RangeRow
          caption={cardText(lang, 'hs')}
          value={style.hs}
          min={14}
          max={40}
          onChange={hs => onChange({ hs })}
          testId={`oc-hs-${id}`}
        />
        {colour('bg')}
        {colour('pc')}
        {colour('tc')}
        <EditorRow caption={cardText(lang, 'font')}>
          <FontSelect value={style.font} onChoose={font => onChange({ font })} testId={`oc-font-${id}`} />
        </EditorRow>
        <EditorRow caption={cardText(lang, 'bullet')}>
          <select
            data-testid={`oc-bullet-${id}`}
            value={style.bullet}
            onChange={({ target }) => onChange({ bullet: CARD_BULLETS[target.selectedIndex] })}
            className={inputCls}
          >
            {CARD_BULLETS.map(bullet => (
              <option key={bullet} value={bullet}>
                {CARD_BULLET_GLYPHS[bullet]}
              </option>
            ))}
          </select>
        </EditorRow>
        {colour('bc')}
      </div>
      <CheckField
        label={cardText(lang, 'hl')}
        checked={style.hl}
        onChange={hl => onChange({ hl })}
        testId={`oc-hl-${id}`}
      />
    </details>
  )
}
