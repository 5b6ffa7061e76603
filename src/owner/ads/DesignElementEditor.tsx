import { Type } from 'lucide-react'
import { type KeyboardEvent, type PointerEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import type { AdEditing } from '../../foundation/ads/AdElements'
import { type AdElement, MAX_AD_ELEMENTS, randomCharacters } from '../../foundation/ads/design'
import { clamp } from '../../foundation/ads/guards'
import { AD_BADGE_PRESETS, newImageElement, newShapeElement, newTextElement } from '../../foundation/ads/starters'
import { isControl } from '../../foundation/forms/controls'
import { showToast } from '../../foundation/kit/notices/toasts'
import { cardCls, compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { wholeCodes } from '../../foundation/text/wholeCodes'
import { checkerCls } from './designControls'
import { ElementInspector } from './ElementInspector'
import { moveInList } from './handOrder'
import { OUTLINE_LABELS } from './labels'
import { PicturePicker } from './PicturePicker'
import { studioText } from './texts'

/** What an arrow key does to the place of an element. */
const NUDGES: Record<string, [x: number, y: number] | undefined> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

interface Stage extends Required<AdEditing> {
  /** Of the box that the places and widths of elements are shares of. */
  innerRef: (stage: HTMLElement | null) => void
}

interface DesignElementEditorProps {
  els: AdElement[]
  setEls: (update: (els: AdElement[]) => AdElement[]) => void
  renderStage: (stage: Stage) => ReactNode
  limit?: number
}

/** Puts texts, pictures and shapes on a stage, moves them about and changes how they look. */
export function DesignElementEditor({ els, setEls, renderStage, limit = MAX_AD_ELEMENTS }: DesignElementEditorProps) {
  const { lang } = useLanguage()
  const area = useRef<HTMLDivElement>(null)
  const stage = useRef<HTMLElement>(null)
  const [selectedId, select] = useState<string | null>(null)
  const selected = els.find(({ id }) => id === selectedId)

  // A picture can arrive long after it was chosen.
  const count = useRef(els.length)
  useLayoutEffect(() => {
    count.current = els.length
  })

  function add(element: AdElement | null) {
    if (!element) return
    if (count.current >= limit) return showToast(fillTemplate(studioText(lang, 'max_elements'), { limit }))
    setEls(els => [...els, element])
    select(element.id)
  }

  const change = (id: string, update: (element: AdElement) => AdElement) =>
    setEls(els => els.map(element => (element.id === id ? update(element) : element)))

  function remove(id: string) {
    setEls(els => els.filter(element => element.id !== id))
    select(null)
    // What had the focus is gone, and the keys are to work on.
    area.current?.focus()
  }

  const reorder = (id: string, by: 1 | -1) =>
    setEls(els =>
      moveInList(
        els,
        els.findIndex(element => element.id === id),
        by,
      ),
    )

  function drag(event: PointerEvent, element: AdElement) {
    event.preventDefault()
    event.stopPropagation()
    select(element.id)
    if (event.currentTarget instanceof HTMLElement) event.currentTarget.focus({ preventScroll: true })

    // As laid out: what moves the whole design mustn't change what a pixel counts.
    const { offsetWidth = 0, offsetHeight = 0 } = stage.current ?? {}
    if (!offsetWidth) return
    const { clientX, clientY, pointerId } = event
    const over = new AbortController()
    const { signal } = over
    // Always from where the drag began, so that no rounding adds up.
    const follow = (pointer: globalThis.PointerEvent) => {
      if (pointer.pointerId !== pointerId) return
      const x = clamp(element.x + ((pointer.clientX - clientX) / offsetWidth) * 100, -10, 110)
      const y = clamp(element.y + ((pointer.clientY - clientY) / offsetHeight) * 100, -10, 110)
      change(element.id, current => ({ ...current, x, y }))
    }
    window.addEventListener('pointermove', follow, { signal })
    window.addEventListener('pointerup', () => over.abort(), { signal })
    window.addEventListener('pointercancel', () => over.abort(), { signal })
  }

  function onKeyDown(event: KeyboardEvent) {
    if (!selected || isControl(event.target) || event.altKey || event.ctrlKey || event.metaKey) return
    const nudge = NUDGES[event.key]
    if (nudge) {
      const step = event.shiftKey ? 5 : 0.5
      change(selected.id, element => ({
        ...element,
        x: element.x + nudge[0] * step,
        y: element.y + nudge[1] * step,
      }))
    } else if (event.key === 'Delete' || event.key === 'Backspace') remove(selected.id)
    else return
    event.preventDefault()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it hears the keys of what is in it
    <div
      ref={area}
      tabIndex={-1}
      onKeyDown={onKeyDown}
      className="grid gap-4 outline-hidden xl:grid-cols-[minmax(0,1fr)_340px]"
    >
      <div className="grid min-w-0 content-start gap-3 xl:sticky xl:top-18 xl:self-start">
        <div data-testid="ed-toolbar" className="flex flex-wrap gap-2">
          <button
            type="button"
            data-testid="ed-add-text"
            onClick={() => add(newTextElement())}
            className={secondaryBtnCls}
          >
            <Type aria-hidden className="size-4" />
            {studioText(lang, 'text')}
          </button>
          <PicturePicker
            label={studioText(lang, 'image_gif')}
            testId="ed-add-image"
            onPicture={({ src, zoom }) => add(newImageElement(src, { zoom }))}
          />
          <select
            data-testid="ed-add-shape"
            aria-label={studioText(lang, 'add_shape')}
            value=""
            onChange={({ target }) => {
              const shape = Object.keys(OUTLINE_LABELS)[target.selectedIndex - 1] as keyof typeof OUTLINE_LABELS
              add(newShapeElement({ shape }))
            }}
            className={`${inputCls} w-auto!`}
          >
            <option value="">{studioText(lang, 'add_shape')}</option>
            {Object.entries(OUTLINE_LABELS).map(([shape, label]) => (
              <option key={shape} value={shape}>
                {label[lang]}
              </option>
            ))}
          </select>
        </div>
        <div data-testid="ed-stickers" className="flex flex-wrap items-center gap-1.5 text-slate-600 text-sm">
          {studioText(lang, 'stickers')}
          {AD_BADGE_PRESETS.map(({ key, label, make }) => (
            <button
              key={key}
              type="button"
              data-testid={`ed-sticker-${key}`}
              onClick={() => add(make())}
              className={`${secondaryBtnCls} ${compactBtnCls}`}
            >
              <span>{wholeCodes(label[lang])}</span>
            </button>
          ))}
        </div>
        <section
          data-testid="ed-stage"
          aria-label={studioText(lang, 'stage')}
          onPointerDown={() => select(null)}
          onFocus={({ target }) => {
            const { elId } = target.dataset
            if (elId) select(elId)
          }}
          // Nothing moves by itself while it is dragged.
          className={`${checkerCls} select-none overflow-hidden rounded-xl border border-slate-200 p-6 active:**:[animation-play-state:paused]`}
        >
          {renderStage({
            editable: true,
            selectedId,
            onDown: drag,
            innerRef: box => {
              stage.current = box
            },
          })}
        </section>
        <p className="text-slate-600 text-xs leading-5">{studioText(lang, 'stage_hint')}</p>
      </div>
      <section data-testid="ed-inspector" className={`${cardCls} h-fit min-w-0 p-4`}>
        {selected ? (
          <ElementInspector
            // Other controls for another element: whatever was typed into one isn't the other's.
            key={selected.id}
            element={selected}
            onChange={update => change(selected.id, update)}
            onReorder={by => reorder(selected.id, by)}
            onDuplicate={() => add({ ...selected, id: randomCharacters(7), x: selected.x + 4, y: selected.y + 4 })}
            onDelete={() => remove(selected.id)}
          />
        ) : (
          <p className="text-slate-600 text-sm leading-6">{studioText(lang, 'select_hint')}</p>
        )}
      </section>
    </div>
  )
}
