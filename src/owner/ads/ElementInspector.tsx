import { ArrowDownToLine, ArrowUpToLine, Copy, type LucideIcon, Trash2 } from 'lucide-react'
import {
  AD_ALIGNMENTS,
  AD_WEIGHTS,
  type AdElement,
  type AdImageElement,
  type AdShapeElement,
  type AdTextElement,
} from '../../foundation/ads/design'
import { AD_FONTS } from '../../foundation/ads/fonts'
import { CheckField } from '../../foundation/forms/CheckField'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Segments } from '../../foundation/kit/Segments'
import { iconBtnCls, inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { ColorRow, EditorRow, RangeRow } from './designControls'
import { ELEMENT_MOTION_LABELS, OUTLINE_LABELS, SHAPE_LABELS } from './labels'
import { PicturePicker } from './PicturePicker'
import { studioText } from './texts'

interface ElementInspectorProps {
  element: AdElement
  /** Gets the element as it is by then. */
  onChange: (update: (element: AdElement) => AdElement) => void
  onReorder: (by: 1 | -1) => void
  onDuplicate: () => void
  onDelete: () => void
}

const HEADS = { text: 'head_text', image: 'head_image', shape: 'head_shape', sticker3d: 'head_shape' } as const

/** Everything that can be changed on one element of a design. */
export function ElementInspector({ element, onChange, onReorder, onDuplicate, onDelete }: ElementInspectorProps) {
  const { lang } = useLanguage()
  const set = (fields: Partial<Pick<AdElement, 'x' | 'y' | 'w' | 'r' | 'op' | 'anim'>>) =>
    onChange(now => ({ ...now, ...fields }))
  const button = (
    key: 'forward' | 'backward' | 'duplicate' | 'delete',
    Icon: LucideIcon,
    run: () => void,
    id: string,
  ) => (
    <button
      type="button"
      data-testid={id}
      title={studioText(lang, key)}
      aria-label={studioText(lang, key)}
      onClick={run}
      className={iconBtnCls}
    >
      <Icon aria-hidden className="size-4" />
    </button>
  )
  return (
    <>
      <header className="mb-3 flex items-center">
        <h3 className="grow font-semibold text-slate-900 text-sm">{studioText(lang, HEADS[element.t])}</h3>
        {button('forward', ArrowUpToLine, () => onReorder(1), 'ed-forward')}
        {button('backward', ArrowDownToLine, () => onReorder(-1), 'ed-back')}
        {button('duplicate', Copy, onDuplicate, 'ed-dup')}
        {button('delete', Trash2, onDelete, 'ed-del')}
      </header>
      {element.t === 'text' && (
        <TextFields element={element} set={f => onChange(now => (now.t === 'text' ? { ...now, ...f } : now))} />
      )}
      {element.t === 'shape' && (
        <ShapeFields element={element} set={f => onChange(now => (now.t === 'shape' ? { ...now, ...f } : now))} />
      )}
      {element.t === 'image' && (
        <ImageFields element={element} set={f => onChange(now => (now.t === 'image' ? { ...now, ...f } : now))} />
      )}
      <RangeRow
        caption={studioText(lang, 'width')}
        value={element.w}
        min={2}
        max={150}
        onChange={w => set({ w })}
        testId="ed-width"
      />
      <RangeRow
        caption={studioText(lang, 'rotate')}
        value={element.r}
        min={-180}
        max={180}
        onChange={r => set({ r })}
        testId="ed-rotate"
      />
      <RangeRow
        caption={studioText(lang, 'opacity')}
        value={element.op}
        min={0.05}
        max={1}
        step={0.05}
        onChange={op => set({ op })}
        testId="ed-opacity"
      />
      <EditorRow caption={studioText(lang, 'motion')}>
        <ChoiceSelect
          choices={ELEMENT_MOTION_LABELS}
          value={element.anim}
          onChoose={anim => set({ anim })}
          data-testid="ed-anim"
        />
      </EditorRow>
      <RangeRow caption="X" value={element.x} min={-10} max={110} step={0.5} onChange={x => set({ x })} testId="ed-x" />
      <RangeRow caption="Y" value={element.y} min={-10} max={110} step={0.5} onChange={y => set({ y })} testId="ed-y" />
    </>
  )
}

interface FieldsOf<Element> {
  element: Element
  set: (fields: Partial<Element>) => void
}

function TextFields({ element, set }: FieldsOf<AdTextElement>) {
  const { lang } = useLanguage()
  return (
    <>
      <FieldLabel label={studioText(lang, 'text_ar')}>
        <textarea
          dir="rtl"
          rows={2}
          data-testid="ed-text-ar"
          value={element.ar}
          onChange={({ target }) => set({ ar: target.value })}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={studioText(lang, 'text_en')}>
        <textarea
          dir="ltr"
          rows={2}
          data-testid="ed-text-en"
          value={element.en}
          onChange={({ target }) => set({ en: target.value })}
          className={inputCls}
        />
      </FieldLabel>
      <EditorRow caption={studioText(lang, 'font')}>
        <FontSelect value={element.font} onChoose={font => set({ font })} testId="ed-font" />
      </EditorRow>
      <RangeRow
        caption={studioText(lang, 'size')}
        value={element.size}
        min={1.5}
        max={30}
        step={0.5}
        onChange={size => set({ size })}
        testId="ed-size"
      />
      <EditorRow caption={studioText(lang, 'weight')}>
        <select
          data-testid="ed-weight"
          value={element.weight}
          onChange={({ target }) => set({ weight: AD_WEIGHTS[target.selectedIndex] })}
          className={inputCls}
        >
          {AD_WEIGHTS.map(weight => (
            <option key={weight}>{weight}</option>
          ))}
        </select>
      </EditorRow>
      <ColorRow
        caption={studioText(lang, 'colour')}
        value={element.color}
        onChange={color => set({ color })}
        testId="ed-color"
      />
      <EditorRow caption={studioText(lang, 'align')} several>
        <Segments
          testId="ed-align"
          options={AD_ALIGNMENTS.map(key => ({ key, label: studioText(lang, key) }))}
          selected={element.align}
          onSelect={align => set({ align })}
        />
      </EditorRow>
      <EditorRow caption={studioText(lang, 'backdrop')}>
        <ChoiceSelect
          choices={SHAPE_LABELS}
          value={element.shape}
          onChoose={shape => set({ shape })}
          data-testid="ed-shape"
        />
      </EditorRow>
      {element.shape !== 'none' && (
        <ColorRow
          caption={studioText(lang, 'backdrop_colour')}
          value={element.fill}
          onChange={fill => set({ fill })}
          testId="ed-fill"
        />
      )}
      <div className="flex gap-6">
        <CheckField
          label={studioText(lang, 'text_shadow')}
          checked={element.shadow}
          onChange={shadow => set({ shadow })}
          testId="ed-shadow"
        />
        <CheckField
          label={studioText(lang, 'italic')}
          checked={element.italic}
          onChange={italic => set({ italic })}
          testId="ed-italic"
        />
      </div>
    </>
  )
}

interface FontSelectProps {
  value: AdTextElement['font']
  onChoose: (font: AdTextElement['font']) => void
  testId?: string
}

export const FontSelect = ({ value, onChoose, testId }: FontSelectProps) => (
  <select
    data-testid={testId}
    value={value}
    onChange={({ target }) => onChoose(AD_FONTS[target.selectedIndex].key)}
    className={inputCls}
  >
    {AD_FONTS.map(({ key, label }) => (
      <option key={key} value={key}>
        {label}
      </option>
    ))}
  </select>
)

function ShapeFields({ element, set }: FieldsOf<AdShapeElement>) {
  const { lang } = useLanguage()
  return (
    <>
      <EditorRow caption={studioText(lang, 'shape')}>
        <ChoiceSelect
          choices={OUTLINE_LABELS}
          value={element.shape}
          onChoose={shape => set({ shape })}
          data-testid="ed-outline"
        />
      </EditorRow>
      <ColorRow
        caption={studioText(lang, 'colour')}
        value={element.fill}
        onChange={fill => set({ fill })}
        testId="ed-fill"
      />
      <RangeRow
        caption={studioText(lang, 'height')}
        value={element.h}
        min={2}
        max={150}
        onChange={h => set({ h })}
        testId="ed-height"
      />
    </>
  )
}

function ImageFields({ element, set }: FieldsOf<AdImageElement>) {
  const { lang } = useLanguage()
  return (
    <>
      <div className="mb-3">
        <PicturePicker label={studioText(lang, 'replace_image')} onPicture={set} testId="ed-replace" />
      </div>
      <RangeRow
        caption={studioText(lang, 'corner_radius')}
        value={element.rad}
        min={0}
        max={50}
        onChange={rad => set({ rad })}
        testId="ed-radius"
      />
      <RangeRow
        caption={studioText(lang, 'trim')}
        value={element.zoom || 1}
        min={1}
        max={1.6}
        step={0.01}
        onChange={zoom => set({ zoom })}
        testId="ed-trim"
      />
    </>
  )
}
