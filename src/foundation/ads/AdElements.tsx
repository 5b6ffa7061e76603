import type { CSSProperties, PointerEvent } from 'react'
import type { Lang } from '../text/language'
import { wholeCodes } from '../text/wholeCodes'
import { AdImage } from './AdImage'
import './ads.css'
import type { AdAnimation, AdElement, AdShapeElement, AdTextElement, AdTextShape } from './design'
import { fontStack } from './fonts'
import { Sticker3d } from './Sticker3d'

/** A star with 16 points. */
const BURST = `polygon(${Array.from({ length: 32 }, (_, corner) => {
  const angle = (Math.PI * corner) / 16 - Math.PI / 2
  const radius = corner % 2 ? 41 : 50
  return [Math.cos(angle), Math.sin(angle)].map(part => `${(50 + radius * part).toFixed(1)}%`).join(' ')
}).join(', ')})`

const CENTRED = { aspectRatio: '1', display: 'flex', alignItems: 'center', justifyContent: 'center' }

/** The outline behind a text or of a shape; the padding is for texts. */
const TEXT_SHAPE_STYLES: Record<AdTextShape, CSSProperties> = {
  none: {},
  pill: { borderRadius: 999, padding: '.25em .8em' },
  rect: { borderRadius: '.3em', padding: '.3em .7em' },
  circle: { borderRadius: '50%', padding: '.2em', ...CENTRED },
  burst: { clipPath: BURST, padding: '.4em', ...CENTRED },
  ribbon: { clipPath: 'polygon(0 0, 100% 0, 94% 50%, 100% 100%, 0 100%, 6% 50%)', padding: '.35em 1.2em' },
}

const isSquare = (shape: AdTextShape) => shape === 'circle' || shape === 'burst'

/** The style class that moves an element or a whole design. */
export const animationClass = (animation: AdAnimation, animate: boolean): string =>
  animate && animation !== 'none' ? `adx-${animation}` : ''

const pickAdText = (element: Pick<AdTextElement, 'ar' | 'en'>, lang: Lang): string =>
  lang === 'en' ? element.en || element.ar : element.ar || element.en

function AdText({ element, lang }: { element: AdTextElement; lang: Lang }) {
  return (
    <span
      className="block whitespace-pre-line break-words leading-tight"
      style={{
        ...TEXT_SHAPE_STYLES[element.shape],
        backgroundColor: element.shape === 'none' ? undefined : element.fill,
        color: element.color,
        fontFamily: fontStack(element.font),
        fontWeight: element.weight,
        fontStyle: element.italic ? 'italic' : undefined,
        fontSize: `${element.size}cqw`,
        textAlign: element.align,
        textShadow: element.shadow ? '0 .08em .22em rgba(0,0,0,.45)' : undefined,
      }}
    >
      {/* One piece, which wraps as one text where it stands in the middle of a shape. */}
      <span>{wholeCodes(pickAdText(element, lang))}</span>
    </span>
  )
}

function AdShape({ element }: { element: AdShapeElement }) {
  return (
    <span
      className="block"
      style={{
        ...TEXT_SHAPE_STYLES[element.shape],
        padding: 0,
        height: isSquare(element.shape) ? undefined : `${element.h * 0.5625}cqw`,
        backgroundColor: element.fill,
        // Corners are measured in the text's size, which has to grow with the stage here too.
        fontSize: '6cqw',
      }}
    />
  )
}

function AdElementBody({ element, lang }: { element: AdElement; lang: Lang }) {
  switch (element.t) {
    case 'text':
      return <AdText element={element} lang={lang} />
    case 'shape':
      return <AdShape element={element} />
    case 'sticker3d':
      return <Sticker3d kind={element.kind} fill={element.fill} />
    case 'image':
      return (
        <span className="block overflow-hidden" style={{ borderRadius: `${element.rad}%` }}>
          <AdImage src={element.src} zoom={element.zoom} className="w-full" />
        </span>
      )
  }
}

export interface AdEditing {
  editable?: boolean
  selectedId?: string | null
  onDown?: ((event: PointerEvent, element: AdElement) => void) | null
}

interface AdElementsProps extends AdEditing {
  els: AdElement[]
  lang: Lang
  animate?: boolean
}

/** The elements of a design, over a positioned stage that sets the unit of width. Later ones lie on top. */
export function AdElements({ els, lang, editable = false, selectedId, onDown, animate = true }: AdElementsProps) {
  return els.map(element => {
    const hugsText = element.t === 'text' && element.shape !== 'none' && !isSquare(element.shape)
    return (
      <span
        key={element.id}
        data-el-id={element.id}
        data-testid={editable ? `el-${element.id}` : undefined}
        // Whoever edits reaches each element by keyboard too.
        tabIndex={editable ? 0 : undefined}
        onPointerDown={editable && onDown ? event => onDown(event, element) : undefined}
        className={`absolute block ${editable ? 'pointer-events-auto cursor-grab touch-none' : 'pointer-events-none'}`}
        style={{
          left: `${element.x}%`,
          top: `${element.y}%`,
          width: hugsText ? 'max-content' : `${element.w}cqw`,
          maxWidth: hugsText ? `${element.w}cqw` : undefined,
          transform: `translate(-50%, -50%) rotate(${element.r}deg)`,
          opacity: element.op,
        }}
      >
        <span
          className={`block ${animationClass(element.anim, animate)} ${editable && element.id === selectedId ? 'adx-selected' : ''}`}
        >
          <AdElementBody element={element} lang={lang} />
        </span>
      </span>
    )
  })
}
