/*
 * Shows one legal document at a time, with a tab for each and a button for the other language. The
 * address decides which document is open: a tab is a plain link that changes the hash, useLegalDoc
 * reports the new key, and the page renders again. The language is local state, and since each
 * document carries both languages, switching it loads nothing. After rendering, two layout effects
 * set the scroll positions of the page and of the tab bar.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { Notice } from '../../foundation/kit/notices/Notice'
import { type Lang, storedLang } from '../../foundation/text/language'
import { wholeCodes } from '../../foundation/text/wholeCodes'
import { useLegalDoc } from '../entry/legalAddress'
import { legalDocs } from './legalDocs'
import { LEGAL_DOC_KEYS, LEGAL_TITLES } from './legalTitles'
import { TERMS_VERSION } from './termsVersion'
import { legalText } from './texts'

/** The service's legal documents, open to everybody. Their texts are long, so this is loaded on first use. */
export function LegalPages() {
  // An address that names no document opens the terms.
  const current = useLegalDoc() ?? 'terms'
  // A language of its own: reading a contract in English doesn't change the app.
  const [lang, setLang] = useState<Lang>(storedLang)
  // One TERMS_VERSION is shown under the title of whichever document is open, so a new version
  // shows on all of them.
  const { title, sections } = legalDocs[current]
  const tabs = useRef<HTMLElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each document is read from its beginning
  useLayoutEffect(() => {
    // Runs before the browser paints, so a new document doesn't flash at the old scroll position.
    // Switching the language leaves current as it is, and the reader stays at the same place.
    window.scrollTo(0, 0)
  }, [current])
  // On a phone the bar of tabs is wider than the page.
  useLayoutEffect(() => {
    // Without a dependency list this runs after each render, because a switch of language changes
    // the widths of the tabs too. Only the open tab has aria-current, as undefined leaves the
    // attribute out. With block 'nearest' the page itself doesn't move while the tab is in view.
    tabs.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest', inline: 'center' })
  })

  // Direction and language are set on this element, since the page may be in another language than
  // the app. The link at the top has no hash, so it leaves the legal pages and loads the app
  // afresh. Sections are keyed by their English heading, which stays the same when the language
  // changes and must be unique within a document.
  return (
    <div data-testid="legal-page" dir={lang === 'ar' ? 'rtl' : 'ltr'} lang={lang} className="min-h-dvh bg-brand-tint">
      <header className="sticky top-0 z-10 border-brand-line border-b bg-white/95 backdrop-blur">
        <div className="mx-auto flex max-w-7xl items-center gap-x-6 px-4 max-xl:flex-wrap">
          <a href={window.location.pathname} className="shrink-0 py-3 font-semibold text-brand-dark">
            NAVO ERP
          </a>
          <nav
            ref={tabs}
            aria-label={legalText(lang, 'documents')}
            className="flex gap-1 overflow-x-auto max-xl:order-last max-xl:w-full xl:grow"
          >
            {LEGAL_DOC_KEYS.map(key => (
              <a
                key={key}
                href={`#/legal/${key}`}
                data-testid={`legal-tab-${key}`}
                aria-current={key === current ? 'page' : undefined}
                className="shrink-0 whitespace-nowrap border-transparent border-b-2 px-2 py-3 text-slate-600 text-sm hover:text-slate-900 aria-[current]:border-brand aria-[current]:font-medium aria-[current]:text-brand"
              >
                {LEGAL_TITLES[key][lang]}
              </a>
            ))}
          </nav>
          <button
            type="button"
            data-testid="legal-lang"
            onClick={() => setLang(lang === 'ar' ? 'en' : 'ar')}
            className="ms-auto shrink-0 cursor-pointer rounded-full border border-brand-line px-3.5 py-1.5 font-medium text-brand-dark text-sm hover:bg-brand-tint"
          >
            {legalText(lang, 'toggle')}
          </button>
        </div>
      </header>
      <main className="mx-auto max-w-3xl px-4 py-8 sm:py-12">
        <h1 data-testid="legal-title" className="text-balance font-semibold text-3xl text-slate-900">
          {title[lang]}
        </h1>
        <p className="mt-2 text-slate-600 text-sm">
          {legalText(lang, 'version')} <bdi dir="ltr">{TERMS_VERSION}</bdi>
        </p>
        <Notice tone="warn" testId="legal-draft-note" className="mt-5">
          {legalText(lang, 'draft')}
        </Notice>
        {sections.map(({ h, p }) => (
          <section key={h.en} className="mt-4 rounded-2xl border border-slate-200 bg-white p-5 sm:p-7">
            <h2 className="font-semibold text-lg text-slate-900">{h[lang]}</h2>
            <p className="mt-2 text-pretty text-slate-700 leading-7">{wholeCodes(p[lang])}</p>
          </section>
        ))}
      </main>
    </div>
  )
}
