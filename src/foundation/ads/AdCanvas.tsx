import { type CSSProperties, type ReactNode, useEffect, useMemo } from 'react'
import type { Lang } from '../text/language'
import { type AdEditing, AdElements, animationClass } from './AdElements'
import { AdImage } from './AdImage'
import { AD_RATIOS, type AdDesign, normalizeAdDesign } from './design'
import { loadAdFonts } from './fonts'
import { adText } from './texts'

interface AdCanvasProps extends AdEditing {
  /** A design as stored or already normalised. */
  design: unknown
  lang?: Lang
  className?: string
  /** Makes the whole ad a button. */
  onClick?: () => void
  /** Drawn on top. */
  children?: ReactNode
  innerRef?: (stage: HTMLElement | null) => void
  animate?: boolean
}

function backgroundOf({ kind, c1, c2, angle }: AdDesign['bg']): string | undefined {
  if (kind === 'solid') return c1
  return kind === 'gradient' ? `linear-gradient(${angle}deg, ${c1}, ${c2})` : undefined
}

/** Draws an ad as wide as its container. All sizes follow that width, so an ad looks the same everywhere. */
export function AdCanvas({
  design: raw,
  lang = 'ar',
  className = '',
  onClick,
  children,
  innerRef,
  animate = true,
  ...editing
}: AdCanvasProps) {
  const design = useMemo(() => normalizeAdDesign(raw), [raw])
  useEffect(() => loadAdFonts(design.els.flatMap(element => (element.t === 'text' ? element.font : []))), [design])

  const { bg, radius } = design
  const [width, height] = AD_RATIOS[design.ratio]
  const style: CSSProperties = {
    aspectRatio: `${width} / ${height}`,
    // The second value is a share of the height.
    borderRadius: `${radius}% / ${(radius * width) / height}%`,
    boxShadow: design.shadow ? '0 12px 32px rgba(74, 47, 224,.28)' : undefined,
    background: backgroundOf(bg),
  }
  const stage = {
    dir: lang === 'ar' ? 'rtl' : 'ltr',
    className: `adx-canvas ${animationClass(design.anim, animate)} ${className}`,
    style,
  }
  const layers = (
    <>
      {bg.kind === 'image' && bg.src && (
        <AdImage src={bg.src} zoom={bg.zoom} className="absolute inset-0 size-full object-cover" />
      )}
      {bg.kind !== 'none' && bg.overlay > 0 && (
        <span className="absolute inset-0 bg-black" style={{ opacity: bg.overlay }} />
      )}
      <AdElements els={design.els} lang={lang} animate={animate} {...editing} />
      {children}
    </>
  )
  if (!onClick) {
    return (
      <div ref={innerRef} {...stage}>
        {layers}
      </div>
    )
  }
  const hasText = design.els.some(element => element.t === 'text' && (element.ar || element.en))
  return (
    <button
      ref={innerRef}
      type="button"
      // A button that only shows a picture would have no name.
      aria-label={hasText ? undefined : adText(lang, 'ad')}
      onClick={() => onClick()}
      {...stage}
    >
      {layers}
    </button>
  )
}
