/*
 * Edits the settings of an ad's design as a whole, while the design itself is held by the parent.
 * Every control turns its new value into a small set of changes, which is merged into the newest
 * design through the parent's state setter. The background is a nested object and has an editor of
 * its own, whose changes are merged one level deeper. The template buttons are the exception: they
 * put a complete new design in place of the current one. The preview language travels separately
 * and never enters the design.
 */
import type { Dispatch, SetStateAction } from 'react'
import { AD_RATIOS, type AdDesign } from '../../foundation/ads/design'
import { AD_TEMPLATES } from '../../foundation/ads/starters'
import { CheckField } from '../../foundation/forms/CheckField'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { Segments } from '../../foundation/kit/Segments'
import { cardCls, compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ColorRow, EditorRow, RangeRow } from './designControls'
import { AD_BACKGROUND_LABELS, AD_ENTRANCE_LABELS, AD_LAYOUT_LABELS } from './labels'
import { PicturePicker } from './PicturePicker'
import { studioText } from './texts'

/**
 * A ratio reads the same in both languages, so its key serves as both labels, in the shape the
 * other label tables have. Deriving them from `AD_RATIOS` means a new ratio appears in the select
 * without a change here. The cast is needed because `Object.fromEntries` forgets which keys it was
 * given.
 */
const RATIO_LABELS = Object.fromEntries(
  Object.keys(AD_RATIOS).map(ratio => [ratio, { ar: ratio, en: ratio }]),
) as Record<AdDesign['ratio'], Record<Lang, string>>

interface AdSettingsProps {
  design: AdDesign
  /**
   * Has the type of a React state setter, so it takes either a finished design or a function of
   * the current one. Both forms are used below, and a plain callback that accepts just a value
   * would not do.
   */
  onChange: Dispatch<SetStateAction<AdDesign>>
  /**
   * Independent of the language of the console: the captions here follow `useLanguage`, while this
   * value merely marks the chosen segment and is changed through `onPreviewLang`.
   */
  previewLang: Lang
  onPreviewLang: (lang: Lang) => void
}

/** What concerns a whole ad: its frame, its background and how it comes and goes. */
export function AdSettings({ design, onChange, previewLang, onPreviewLang }: AdSettingsProps) {
  const { lang } = useLanguage()
  // Merges into the design as it is when React applies the update, not as it was rendered, so two
  // quick changes both survive. The merge is shallow: `set({ radius: 4 })` leaves the rest alone,
  // but passing `bg` this way would replace the whole background.
  const set = (changes: Partial<AdDesign>) => onChange(now => ({ ...now, ...changes }))
  // A template's `make()` result is passed as it is, without merging, so nothing of the current
  // design is carried over. `make` is called on the click, not during rendering. The background's
  // changes are spread over `now.bg` first and then over the design; with one spread less,
  // changing `c1` would lose `c2`, the angle and the picture.
  return (
    <section className={`${cardCls} p-4`}>
      <h2 className="font-semibold text-slate-900">{studioText(lang, 'ad_settings')}</h2>
      <div className="my-3 flex flex-wrap items-center gap-x-8 gap-y-2 text-slate-600 text-sm">
        <div className="flex flex-wrap items-center gap-2">
          {studioText(lang, 'templates')}
          {AD_TEMPLATES.map(({ key, label, make }) => (
            <button
              key={key}
              type="button"
              data-testid={`ad-starter-${key}`}
              onClick={() => onChange(make())}
              className={`${secondaryBtnCls} ${compactBtnCls}`}
            >
              {label[lang]}
            </button>
          ))}
        </div>
        <div className="flex items-center gap-2">
          {studioText(lang, 'preview_lang')}
          <Segments
            label={studioText(lang, 'preview_lang')}
            testId="ad-preview"
            options={[
              { key: 'ar', label: 'عربي' },
              { key: 'en', label: 'EN' },
            ]}
            selected={previewLang}
            onSelect={onPreviewLang}
          />
        </div>
      </div>
      <div className="grid gap-x-8 md:grid-cols-2">
        <div>
          <EditorRow caption={studioText(lang, 'layout')}>
            <ChoiceSelect
              choices={AD_LAYOUT_LABELS}
              value={design.layout}
              onChoose={layout => set({ layout })}
              data-testid="ad-layout"
            />
          </EditorRow>
          <EditorRow caption={studioText(lang, 'ratio')}>
            <ChoiceSelect
              choices={RATIO_LABELS}
              value={design.ratio}
              onChoose={ratio => set({ ratio })}
              data-testid="ad-ratio"
            />
          </EditorRow>
          <RangeRow
            caption={studioText(lang, 'duration')}
            value={design.dur}
            min={2}
            max={30}
            onChange={dur => set({ dur })}
            testId="ad-dur"
          />
          <EditorRow caption={studioText(lang, 'entrance')}>
            <ChoiceSelect
              choices={AD_ENTRANCE_LABELS}
              value={design.anim}
              onChoose={anim => set({ anim })}
              data-testid="ad-anim"
            />
          </EditorRow>
          <RangeRow
            caption={studioText(lang, 'corners')}
            value={design.radius}
            min={0}
            max={12}
            step={0.5}
            onChange={radius => set({ radius })}
            testId="ad-radius"
          />
          <CheckField
            label={studioText(lang, 'drop_shadow')}
            checked={design.shadow}
            onChange={shadow => set({ shadow })}
            testId="ad-shadow"
          />
        </div>
        <AdBackgroundEditor
          bg={design.bg}
          onChange={changes => onChange(now => ({ ...now, bg: { ...now.bg, ...changes } }))}
        />
      </div>
    </section>
  )
}

interface AdBackgroundEditorProps {
  bg: AdDesign['bg']
  /**
   * Takes just the fields that changed. The caller must merge them into the current background,
   * because no control here sends the others along.
   */
  onChange: (changes: Partial<AdDesign['bg']>) => void
}

/** What isn't shown stays, for whoever changes back. */
function AdBackgroundEditor({ bg, onChange }: AdBackgroundEditorProps) {
  const { lang } = useLanguage()
  // Gradients and solid backgrounds share `c1`; this flag decides whether it is captioned as the
  // first of two colours or as the only one.
  const isGradient = bg.kind === 'gradient'
  // Changing the kind sends `kind` alone. Going from a gradient to a solid colour and back
  // therefore finds `c2` and the angle unchanged. Picking a picture sends `kind` once more, so
  // that one change is enough to give an image background. A zoom that is missing or 0 is
  // displayed as 1, the lower end of its range, and is not written to the design until the
  // operator moves the control.
  return (
    <div>
      <EditorRow caption={studioText(lang, 'background')}>
        <ChoiceSelect
          choices={AD_BACKGROUND_LABELS}
          value={bg.kind}
          onChoose={kind => onChange({ kind })}
          data-testid="ad-bg-kind"
        />
      </EditorRow>
      {(isGradient || bg.kind === 'solid') && (
        <ColorRow
          caption={studioText(lang, isGradient ? 'colour_1' : 'colour')}
          value={bg.c1}
          onChange={c1 => onChange({ c1 })}
          testId="ad-bg-c1"
        />
      )}
      {isGradient && (
        <>
          <ColorRow
            caption={studioText(lang, 'colour_2')}
            value={bg.c2}
            onChange={c2 => onChange({ c2 })}
            testId="ad-bg-c2"
          />
          <RangeRow
            caption={studioText(lang, 'angle')}
            value={bg.angle}
            min={0}
            max={360}
            onChange={angle => onChange({ angle })}
            testId="ad-bg-angle"
          />
        </>
      )}
      {bg.kind === 'image' && (
        <>
          <EditorRow caption={studioText(lang, 'head_image')} several>
            <PicturePicker
              label={studioText(lang, bg.src ? 'replace' : 'upload')}
              testId="ad-bg-file"
              onPicture={picture => onChange({ kind: 'image', ...picture })}
            />
          </EditorRow>
          <RangeRow
            caption={studioText(lang, 'trim')}
            value={bg.zoom || 1}
            min={1}
            max={1.4}
            step={0.01}
            onChange={zoom => onChange({ zoom })}
            testId="ad-bg-zoom"
          />
          <RangeRow
            caption={studioText(lang, 'overlay')}
            value={bg.overlay}
            min={0}
            max={0.85}
            step={0.05}
            onChange={overlay => onChange({ overlay })}
            testId="ad-bg-overlay"
          />
        </>
      )}
    </div>
  )
}
