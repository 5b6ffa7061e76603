/*
 * Draws a page at least as high as the screen, in the reader's text direction, with its children
 * in a white card. Once mounted, it runs focusHeading.
 */
import { type ReactNode, useEffect } from 'react'
import { BrandLogo } from '../kit/brand'
import { focusHeading } from '../kit/focusHeading'
import { THEME } from '../kit/theme'
import { useLanguage } from '../text/language'
import { LanguageToggle } from './LanguageToggle'

/**
 * Each string serves as class list and as React key, so no two may be equal. Tailwind reads the
 * underscores inside the brackets as spaces.
 */
const TRIANGLES = [
  'top-0 left-0 h-[64%] w-[48%] from-violet-400/25 [clip-path:polygon(0_0,100%_0,0_100%)]',
  'right-0 bottom-0 h-[58%] w-[40%] from-violet-500/20 [clip-path:polygon(100%_0,100%_100%,0_100%)]',
  'right-0 bottom-0 h-[32%] w-[22%] from-violet-600/20 [clip-path:polygon(100%_0,100%_100%,0_100%)]',
]

function AuthBackdrop() {
  return (
    <div aria-hidden="true" className="pointer-events-none absolute inset-0 overflow-hidden">
      {TRIANGLES.map(triangle => (
        <div key={triangle} className={`absolute bg-linear-to-br to-transparent ${triangle}`} />
      ))}
    </div>
  )
}

/** A card in the middle of the page, under the logo. */
export function AuthCard({ children, wide = false }: { children: ReactNode; wide?: boolean }) {
  const { dir } = useLanguage()
  // It comes in place of a page that had the focus, such as that of signing in.
  useEffect(focusHeading, [])
  // Backdrop, toggle and main are all positioned without a z-index, so their order decides what
  // lies on top: the backdrop has to come first. The toggle's end-4 follows dir and changes sides
  // with the language.
  return (
    <div
      dir={dir}
      className="relative isolate grid min-h-dvh place-items-center px-4 py-20"
      style={{ background: THEME.canvas }}
    >
      <AuthBackdrop />
      <LanguageToggle className="absolute end-4 top-4" />
      <main className={`relative w-full ${wide ? 'max-w-[36rem]' : 'max-w-[28rem]'}`}>
        <div className="mb-6 flex justify-center">
          <BrandLogo h={48} tone="dark" />
        </div>
        <div className="rounded-2xl bg-white p-6 shadow-brand-dark/10 shadow-xl sm:p-8">{children}</div>
      </main>
    </div>
  )
}
