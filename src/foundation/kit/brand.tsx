import { useId } from 'react'
import appIcon from './brand/app-icon.svg'
import mark from './brand/mark.svg'

/** "dark" stands on light backgrounds, "light" on dark ones. */
type Tone = 'light' | 'dark'

const TONES = {
  dark: {
    top: '#6A4BF2',
    bottom: '#2A1B9A',
    sub: '#5B3DF0',
    shadow: 'drop-shadow(0 1px 1px rgba(42,27,154,.25))',
    iconShadow: '0 4px 12px rgba(42,27,154,.3)',
  },
  light: {
    top: '#FFFFFF',
    bottom: '#E6DEFF',
    sub: '#F4EFFF',
    shadow: 'drop-shadow(0 0 5px rgba(255,255,255,.35)) drop-shadow(0 2px 3px rgba(10,5,70,.45))',
    iconShadow: '0 8px 22px rgba(10,5,70,.55)',
  },
}

interface BrandWordmarkProps {
  sub?: string
  className?: string
  height?: number
  tone?: Tone
}

export function BrandWordmark({ sub = 'ERP v3', className = '', height = 56, tone = 'light' }: BrandWordmarkProps) {
  const gradient = useId()
  const { top, bottom, sub: subColour, shadow } = TONES[tone]
  return (
    <svg
      role="img"
      aria-label={`NAVO ${sub}`}
      data-testid="navo-wordmark"
      viewBox="0 0 128 56"
      width={(height * 128) / 56}
      height={height}
      className={className}
      style={{ direction: 'ltr', overflow: 'visible', filter: shadow }}
      fontFamily="'NavoOrbitron', 'Orbitron', sans-serif"
      fontWeight={800}
    >
      <defs>
        <linearGradient id={gradient} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor={top} />
          <stop offset="1" stopColor={bottom} />
        </linearGradient>
      </defs>
      <text x={0} y={36} fontSize={41} textLength={127} fill={`url(#${gradient})`}>
        NAVO
      </text>
      <text x={0} y={54} fontSize={15} textLength={127} fill={subColour}>
        {sub}
      </text>
    </svg>
  )
}

interface BrandLogoProps {
  h?: number
  tone?: Tone
  className?: string
  testId?: string
  /** Only the symbol, without the app icon's ground. */
  bare?: boolean
}

export function BrandLogo({ h = 48, tone = 'light', className = '', testId, bare = false }: BrandLogoProps) {
  const iconStyle = { width: h, height: h, borderRadius: h * 0.24, boxShadow: TONES[tone].iconShadow }
  return (
    <span dir="ltr" data-testid={testId} className={`inline-flex select-none items-center gap-3 ${className}`}>
      <img
        src={bare ? mark : appIcon}
        alt="NAVO ERP"
        draggable={false}
        style={bare ? { height: h, width: 'auto' } : iconStyle}
      />
      <BrandWordmark height={h} tone={tone} />
    </span>
  )
}
