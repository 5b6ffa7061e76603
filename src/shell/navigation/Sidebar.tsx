/*
 * Draws the app's navigation: a search box, foldable sections of screens with quick links under
 * them, and on narrow screens the drawer that holds it all. The allowed views yield the sections,
 * and a query turns these into a flat list of results; both are drawn by the same item component.
 * Clicks and the Enter key end in the same two functions, one for a screen and one for a quick
 * link, which settle the section to be marked as current, tell the parent where to go and close
 * the drawer. The current view belongs to the parent, the open sections to useSidebarSections,
 * while the query and the unfolded entries live here.
 */
import { ChevronDown, Lock, Search } from 'lucide-react'
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { type QuickLink, quickLinks, quickParts, viewOfLeaf } from '../../foundation/access/quickLinks'
import type { LeafKey } from '../../foundation/access/tabs'
import { JOURNAL_FAMILY_VIEWS, mayShow, NAV_VIEWS, type ViewKey } from '../../foundation/access/views'
import { usePortrait } from '../../foundation/backend/portraits'
import { BrandWordmark } from '../../foundation/kit/brand'
import mark from '../../foundation/kit/brand/mark.svg'
import { enterDialog, focusedBeforeOpening } from '../../foundation/kit/dialogs/enterDialog'
import { showToast } from '../../foundation/kit/notices/toasts'
import { OneLine } from '../../foundation/kit/OneLine'
import { fetchSharedAhead } from '../../foundation/kit/screens/moduleScreen'
import type { ScreenHint } from '../../foundation/kit/screens/navHints'
import { useLanguage } from '../../foundation/text/language'
import { plain } from '../../foundation/text/textSearch'
import { speakingOf } from './quickAccess'
import type { SidebarProfile } from './sidebarProfile'
import { firstJournalView, isExtraLeaf, SIDEBAR_EXTRA_LEAVES, sidebarSections } from './sidebarSections'
import { stepThrough } from './stepThrough'
import { navigationText } from './texts'
import { useIsOfUse } from './useIsOfUse'
import { useSidebarSections } from './useSidebarSections'

/**
 * The scm view can be reached from more than one section. This key is set as an override when the
 * way there led through the supply section, so that the mark stays on it.
 */
const SUPPLY_SECTION = 'navgrp_scm'
/**
 * Counts screens, not lines: a screen with several matching tabs takes one place and still lists
 * them all.
 */
const MAX_RESULTS = 12

/** A screen that was searched for, or what stands on it. */
interface Found {
  /**
   * Always filled, also for a link, because the entry under which the link stands decides how it
   * is opened.
   */
  leaf: LeafKey
  /**
   * Left out when the screen itself is meant.
   */
  link?: QuickLink
}

interface SidebarProps {
  view: ViewKey
  /**
   * For a plain change of screen. Jumps that also choose a tab go through onQuick instead.
   */
  setView: (view: ViewKey) => void
  /** The drawer of narrow screens. */
  open: boolean
  setOpen: (open: boolean) => void
  logo: string
  /**
   * Decides both what is listed and what is locked: an entry can be shown and still not be open to
   * the user.
   */
  allowedViews: readonly string[]
  /** Hidden on wide screens. */
  collapsed: boolean
  /**
   * Has to change the view as well as pass on the hint, such as { tab: 'stock' }, because setView
   * isn't called for these jumps.
   */
  onQuick: (view: ViewKey, hint: ScreenHint) => void
  profile: SidebarProfile
}

/**
 * Wide and narrow screens share one element: classes make it a sticky column or a sliding drawer,
 * and while the drawer is open it takes the role of a modal dialog. Being one element, it keeps
 * the query and the unfolded entries when the drawer closes or the column is collapsed.
 */
export function Sidebar(props: SidebarProps) {
  const { view, setView, open: drawerOpen, setOpen: setDrawerOpen, allowedViews, collapsed, onQuick } = props
  const { t, lang, dir } = useLanguage()
  const [query, setQuery] = useState('')
  // Entries whose quick links are unfolded. A missing key counts as folded, and nothing is stored,
  // so a remount starts with all of them folded.
  const [unfolded, setUnfolded] = useState<Partial<Record<LeafKey, boolean>>>({})

  const sections = sidebarSections(allowedViews)
  // Knows which sections are open and which one is current. Its override outranks what the view
  // alone would say, so each way of leaving a screen below has to set or clear it.
  const shown = useSidebarSections(sections, view)
  // Decides between results and sections. A query of blanks trims to nothing and leaves the
  // sections in place. A click on a result bubbles up to the list around it, which empties the
  // query and so brings the sections back.
  const wanted = plain(query.trim())
  // The flag is true only if ecom is allowed and its links could be on the page, through a search
  // or because its entry is unfolded. In all other cases the hook is told that its answer isn't
  // needed.
  const isOfUse = useIsOfUse(allowedViews.includes('ecom') && (wanted !== '' || !!unfolded.ecom))
  // What an entry shows in the sections and what the search looks through come from this one
  // filter, so a link that is of no use here can't be found either.
  const linksOf = (leaf: LeafKey) => quickLinks(leaf, allowedViews).filter(isOfUse)
  // An entry is kept if its name matches or something on it does. The sort is stable, so within
  // the named and the unnamed the order of the sections remains. The cut comes last: a thirteenth
  // entry that matches by name still moves ahead of those that only have a matching tab, and it is
  // one of these that drops out.
  const results = speakingOf(query, speaks =>
    sections
      .flatMap(section =>
        section.leaves.map(leaf => ({
          leaf,
          section: section.key,
          named: speaks(t(`nav_${leaf}`)),
          found: [
            ...linksOf(leaf).filter(link => speaks(link[lang])),
            ...quickParts(leaf, allowedViews).filter(part => speaks(`${part[lang]} ${part.also ?? ''}`)),
          ],
        })),
      )
      .filter(({ named, found }) => named || found.length > 0)
      // Whoever types "projects" means that screen, not the cost centres and projects of the ledger.
      .sort((a, b) => Number(b.named) - Number(a.named)),
  ).slice(0, MAX_RESULTS)
  // A leaf isn't necessarily a view, so it is translated first. Links carry a lock of their own
  // and are judged by that, not by the lock of their screen.
  const isLocked = (leaf: LeafKey) => !mayShow(viewOfLeaf(leaf), allowedViews)
  // Enter opens the first one that the user may.
  const next = results
    .flatMap(({ leaf, named, found }): Found[] => (named ? [{ leaf }] : found.map(link => ({ leaf, link }))))
    .find(({ leaf, link }) => !(link ? link.locked : isLocked(leaf)))

  // An open drawer covers the page, so it keeps the focus like a dialog.
  const drawer = useRef<HTMLDivElement>(null)
  // An effect event reads the latest setDrawerOpen without being a dependency. As a dependency, a
  // callback that the parent creates anew on each render would make the effect leave and enter the
  // dialog again while it is open.
  const closeDrawer = useEffectEvent(() => setDrawerOpen(false))
  // Runs when the drawer opens and is undone when it closes or the sidebar unmounts. With the
  // drawer shut it returns early, so the column of wide screens never holds the focus.
  useEffect(() => {
    const panel = drawer.current
    if (!drawerOpen || !panel) return
    // The previously focused element is looked up as an argument and thus before enterDialog
    // starts, which matters because afterwards the focus may already be inside the panel.
    const leave = enterDialog(panel, focusedBeforeOpening(), () => closeDrawer())
    return () => {
      // Drops the focus only if it is still inside the panel, which is invisible on narrow screens
      // once closed. A focus that has moved elsewhere in the meantime is left alone. This has to
      // come before leave, so that it judges the focus as the user left it.
      const focused = document.activeElement
      if (focused instanceof HTMLElement && panel.contains(focused)) focused.blur()
      leave()
    }
  }, [drawerOpen])

  // A key that isn't there yet negates to true, so the first call unfolds. The spread keeps the
  // other entries as they are; unlike sections, several can be unfolded at once.
  const fold = (leaf: LeafKey) => setUnfolded({ ...unfolded, [leaf]: !unfolded[leaf] })

  // The order of the cases matters. The entry of the open screen has nowhere to lead, so if it has
  // quick links it folds or unfolds them. Next come the extra leaves, which stand for a tab of scm
  // and not for a screen of their own; setView would get a key that is no view. Everything else is
  // a plain change of screen.
  function openLeaf(leaf: LeafKey) {
    if (leaf === view && quickLinks(leaf, allowedViews).length > 0) {
      fold(leaf)
    } else if (isExtraLeaf(leaf)) {
      // Without this, the scm view would be credited to the section that it belongs to by itself,
      // and the mark would jump away from the entry just clicked. Logistics, for example, opens
      // scm with the tab "shipments" while the supply section stays current.
      shown.setOverride(SUPPLY_SECTION)
      onQuick('scm', { tab: SIDEBAR_EXTRA_LEAVES[leaf].tab })
    } else {
      // Clears what an earlier jump may have left, so that the section follows from the view
      // again. Going from logistics to the hub and then to scm in purchasing marks purchasing.
      shown.setOverride(null)
      // The journal entry stands for a family of views, so it opens the first of them that the
      // user may see.
      setView(leaf === 'journal' ? firstJournalView(allowedViews) : leaf)
    }
    setDrawerOpen(false)
  }

  // Opens a link whatever its lock says, so callers have to check first: the item shows a toast
  // instead of calling this, and Enter picks only among unlocked finds.
  function openQuickLink(leaf: LeafKey, link: QuickLink) {
    // Journal links go to the first permitted view of the family and not to the view in the link;
    // the hint is still the link's own.
    const target = leaf === 'journal' ? firstJournalView(allowedViews) : link.view
    // Keeps the supply section only if the link leads to scm and that section is already current.
    // The stock link under inventory therefore stays in supply, while a link to scm clicked from
    // another section lets the view decide.
    shown.setOverride(target === 'scm' && shown.currentKey === SUPPLY_SECTION ? SUPPLY_SECTION : null)
    onQuick(target, link.hint)
    setDrawerOpen(false)
  }

  // Filled only while results are shown; with the sections on the page it is null, and the arrow
  // keys get no list to step through.
  const resultList = useRef<HTMLDivElement>(null)
  // Listens on the search box and on the results, so that the arrow keys lead from the box into
  // the list and on through it.
  function onSearchKey(event: KeyboardEvent) {
    // Enter counts only in the box. On a focused result it has to remain that button's own click,
    // or it would open the first match instead of the chosen one. Without a match that may be
    // opened, nothing happens here.
    if (event.key === 'Enter' && event.target instanceof HTMLInputElement && next) {
      event.preventDefault()
      // Safe for the lines below: next belongs to this render and keeps its value although the
      // query is being emptied.
      setQuery('')
      if (next.link) openQuickLink(next.leaf, next.link)
      else openLeaf(next.leaf)
    }
    // The buttons that fold quick links carry aria-expanded and are left out, so the arrow goes
    // from a screen straight to its first link, as from hr to payroll.
    stepThrough(event, resultList.current?.querySelectorAll<HTMLElement>('button:not([aria-expanded])'))
  }

  // Builds an entry for the sections, the results and the places outside both. Passing found
  // forces the entry open and limits it to these links; without it, the entry shows its usual
  // links, folded as the user left them. A screen found by name takes the second way. The journal
  // entry counts as current for any view of its family.
  const leafItem = (leaf: LeafKey, compact = true, found?: QuickLink[]) => (
    <SidebarNavItem
      key={leaf}
      leaf={leaf}
      compact={compact}
      current={leaf === 'journal' ? JOURNAL_FAMILY_VIEWS.includes(view) : leaf === view}
      unfolded={!!found || !!unfolded[leaf]}
      links={found ?? linksOf(leaf)}
      locked={isLocked(leaf)}
      next={next?.leaf === leaf ? next : undefined}
      onOpen={() => openLeaf(leaf)}
      onFold={() => fold(leaf)}
      onLink={link => openQuickLink(leaf, link)}
    />
  )

  return (
    <>
      {drawerOpen && (
        <div
          aria-hidden
          className="fixed inset-0 z-30 bg-slate-900/40 lg:hidden"
          onClick={() => setDrawerOpen(false)}
        />
      )}
      <div
        ref={drawer}
        data-testid="sidebar"
        data-collapsed={collapsed}
        aria-hidden={collapsed}
        {...(drawerOpen
          ? { role: 'dialog', 'aria-modal': true, 'aria-label': t('menu'), tabIndex: -1 }
          : { role: 'complementary' })}
        dir={dir}
        className={`fixed inset-y-0 start-0 z-40 flex w-72 flex-col border-e border-slate-200 bg-white transition-transform duration-200 max-lg:shadow-xl motion-reduce:transition-none lg:sticky lg:top-0 lg:z-10 lg:h-screen lg:w-64 lg:shrink-0 ${
          drawerOpen ? '' : 'max-lg:invisible max-lg:ltr:-translate-x-full max-lg:rtl:translate-x-full'
        } ${collapsed ? 'lg:hidden' : ''}`}
      >
        <SidebarHead logo={props.logo} profile={props.profile} />

        <nav
          data-testid="sidebar-nav"
          aria-label={t('menu')}
          onPointerEnter={fetchSharedAhead}
          onFocus={fetchSharedAhead}
          className="min-h-0 flex-1 overflow-y-auto px-2 pb-6"
        >
          <span className="relative mx-1 mb-2 block">
            <Search
              aria-hidden
              className="pointer-events-none absolute inset-y-0 start-3 my-auto size-4 text-slate-500"
            />
            <input
              type="search"
              data-testid="sidebar-search"
              aria-label={navigationText(lang, 'find_screen')}
              placeholder={`${navigationText(lang, 'find_screen')}…`}
              value={query}
              onChange={event => setQuery(event.target.value)}
              onKeyDown={onSearchKey}
              className="w-full rounded-lg border border-slate-200 bg-slate-50 py-1.5 ps-9 pe-3 text-sm placeholder:text-slate-500 focus:border-brand focus:bg-white focus:outline-hidden focus:ring-3 focus:ring-brand/25"
            />
          </span>
          <div className="mb-2 flex min-h-6 items-center justify-between text-xs text-slate-600">
            <button
              type="button"
              role="switch"
              data-testid="sidebar-accordion-toggle"
              aria-checked={shown.accordion}
              title={navigationText(lang, 'accordion')}
              onClick={shown.toggleAccordion}
              className="inline-flex cursor-pointer items-center gap-1.5 rounded px-1 py-0.5 pointer-coarse:py-2.5 hover:text-slate-900"
            >
              <span
                aria-hidden
                className={`flex h-3.5 w-6 rounded-full p-0.5 transition-colors ${shown.accordion ? 'justify-end bg-brand' : 'bg-slate-400'}`}
              >
                <span className="size-2.5 rounded-full bg-white" />
              </span>
              {navigationText(lang, 'one_at_a_time')}
            </button>
            {shown.anyOpen && (
              <button
                type="button"
                data-testid="sidebar-collapse-all"
                onClick={shown.collapseAll}
                className="cursor-pointer rounded px-1 py-0.5 pointer-coarse:py-2.5 hover:text-slate-900"
              >
                {navigationText(lang, 'collapse_all')}
              </button>
            )}
          </div>

          {leafItem('hub', false)}
          {leafItem('requests', false)}

          {wanted ? (
            // biome-ignore lint/a11y/noStaticElementInteractions: hears the clicks on the results inside
            <div
              ref={resultList}
              data-testid="sidebar-search-results"
              className="mt-2"
              onClick={() => setQuery('')}
              onKeyDown={onSearchKey}
            >
              {results.map(({ leaf, section, named, found }) => (
                <div key={leaf} className="mt-1">
                  <p className="px-3 text-xs text-slate-500">{t(section)}</p>
                  {leafItem(leaf, true, named ? undefined : found)}
                </div>
              ))}
              {results.length === 0 && (
                <p className="px-3 py-4 text-sm text-slate-600">{navigationText(lang, 'no_screen')}</p>
              )}
            </div>
          ) : (
            <div data-testid="sidebar-sections" className="mt-2 border-t border-slate-100 pt-2">
              {sections.map(({ key, icon: Icon, leaves }) => {
                // A section that was never touched may have no key, which counts as closed.
                const open = !!shown.open[key]
                // Marks the section even while it is folded, so the user can see where the open
                // screen belongs.
                const current = key === shown.currentKey
                return (
                  <div key={key} data-testid={current ? 'sidebar-current-section' : undefined}>
                    <button
                      type="button"
                      data-testid={`sidebar-section-${key}`}
                      aria-expanded={open}
                      title={navigationText(lang, open ? 'collapse' : 'expand')}
                      onClick={() => shown.toggleSection(key)}
                      className={`flex w-full cursor-pointer items-center gap-2 rounded-lg ps-2.5 pe-2 py-2 text-start text-sm font-medium pointer-coarse:py-2.5 transition-colors hover:bg-slate-100 ${current ? 'text-brand' : 'text-slate-700'}`}
                    >
                      <Icon aria-hidden className="size-4 shrink-0" />
                      <span className="min-w-0 grow">{t(key)}</span>
                      <ChevronDown
                        aria-hidden
                        className={`size-4 shrink-0 text-slate-400 transition-transform ${open ? 'rotate-180' : ''}`}
                      />
                    </button>
                    {open && (
                      <div
                        data-testid={`sidebar-children-${key}`}
                        className="mb-1 ms-4.5 border-s border-slate-200 ps-2"
                      >
                        {leaves.map(leaf => leafItem(leaf))}
                      </div>
                    )}
                  </div>
                )
              })}
            </div>
          )}
          {allowedViews.includes('guide') && (
            <div className="mt-2 border-t border-slate-100 pt-2">{leafItem('guide', false)}</div>
          )}
        </nav>
      </div>
    </>
  )
}

/**
 * Shows the logo, or the built-in mark where there is none, and the user below it. Without a
 * portrait the first letter of the name stands in, so "Sara" gives "S"; a name of nothing but
 * blanks gives "?". The logo line stays left to right in every language.
 */
function SidebarHead({ logo, profile }: Pick<SidebarProps, 'logo' | 'profile'>) {
  const portrait = usePortrait(profile)
  return (
    <>
      <div data-testid="sidebar-head" className="px-5 pt-5 pb-3">
        <div dir="ltr" className="inline-flex items-center gap-2.5 align-top">
          <img data-testid="sidebar-logo" src={logo || mark} alt="logo" className="size-7 object-contain" />
          <BrandWordmark height={28} tone="dark" />
        </div>
      </div>
      <div
        data-testid="sidebar-profile"
        className="mx-3 mb-3 flex items-center gap-3 rounded-xl bg-brand-tint px-3 py-2.5"
      >
        {portrait ? (
          <img src={portrait} alt="" className="size-9 rounded-full object-cover" />
        ) : (
          <span
            aria-hidden
            className="grid size-9 shrink-0 place-content-center rounded-full bg-brand text-sm font-semibold text-white"
          >
            {profile.name.trim().charAt(0).toUpperCase() || '?'}
          </span>
        )}
        <div className="min-w-0 text-sm leading-5">
          <OneLine text={profile.name} className="font-medium text-slate-900" />
          {profile.title && <OneLine text={profile.title} className="text-xs text-slate-600" />}
        </div>
      </div>
    </>
  )
}

interface SidebarNavItemProps {
  leaf: LeafKey
  current: boolean
  compact: boolean
  unfolded: boolean
  /**
   * Must hold the same objects that the search produced, because the link that Enter would open is
   * recognised by identity. An empty list also removes the button that folds it.
   */
  links: QuickLink[]
  /**
   * Concerns the screen only; its links may be open although it is locked, or the other way round.
   */
  locked: boolean
  /** What Enter opens, where that is this or one of its links. */
  next?: Found
  onOpen: () => void
  /**
   * Called by the arrow button. That works for a locked screen too, as its links are judged one by
   * one.
   */
  onFold: () => void
  onLink: (link: QuickLink) => void
}

/**
 * Keeps no state and reports clicks to the sidebar, which alone knows what opening or folding
 * means for the rest. A click on something locked ends here, in a toast.
 */
function SidebarNavItem(props: SidebarNavItemProps) {
  const { leaf, current, compact, unfolded, links, locked, next, onOpen, onFold, onLink } = props
  const { t, lang } = useLanguage()
  // Can only be reached because locked buttons are marked with aria-disabled and not disabled,
  // which would swallow the click and leave the user without an explanation.
  const tellLocked = () => showToast(navigationText(lang, 'locked'))
  // What stands outside the sections has a sign of its own, as they have.
  const Icon = compact ? undefined : NAV_VIEWS.find(({ key }) => key === leaf)?.icon
  // The row itself is tinted only if Enter would open the screen; if it would open one of the
  // links, that link is tinted instead. The look of the current screen takes precedence over the
  // tint.
  return (
    <div>
      <div
        className={`flex items-center rounded-lg transition-colors ${current ? 'bg-brand-soft text-brand-dark' : `text-slate-700 ${next && !next.link ? 'bg-brand-tint' : 'hover:bg-slate-100'}`}`}
      >
        <button
          type="button"
          data-testid={`sidebar-leaf-${leaf}`}
          aria-current={current ? 'page' : undefined}
          data-locked={locked || undefined}
          aria-disabled={locked || undefined}
          onClick={locked ? tellLocked : onOpen}
          className={`flex min-w-0 flex-1 cursor-pointer items-center gap-2 rounded-lg ps-2.5 text-start text-sm ${compact ? 'py-1.5 pointer-coarse:py-2.5' : 'py-2 font-medium pointer-coarse:py-2.5'} ${current ? 'font-medium' : ''}`}
        >
          {Icon && <Icon aria-hidden className="size-4 shrink-0" />}
          <span className="truncate">{t(`nav_${leaf}`)}</span>
          {locked && <Lock aria-hidden className="size-3 shrink-0" />}
        </button>
        {links.length > 0 && (
          <button
            type="button"
            data-testid={`sidebar-quick-toggle-${leaf}`}
            aria-label={navigationText(lang, 'quick_links')}
            aria-expanded={unfolded}
            onClick={onFold}
            className="cursor-pointer rounded-lg p-2 text-slate-500 pointer-coarse:p-3 hover:text-slate-900"
          >
            <ChevronDown aria-hidden className={`size-3.5 transition-transform ${unfolded ? 'rotate-180' : ''}`} />
          </button>
        )}
      </div>
      {unfolded && links.length > 0 && (
        <ul data-testid={`sidebar-quick-${leaf}`} className="my-1 ms-3 border-s border-slate-200 ps-1">
          {links.map(link => (
            <li key={link.key}>
              <button
                type="button"
                data-testid={`sidebar-quick-${leaf}-${link.key}`}
                data-locked={link.locked || undefined}
                aria-disabled={link.locked || undefined}
                onClick={() => (link.locked ? tellLocked() : onLink(link))}
                className={`flex w-full items-center justify-between gap-2 rounded-md px-2.5 py-1 text-start text-[13px] pointer-coarse:py-2.5 ${link === next?.link ? 'bg-brand-tint' : ''} ${
                  link.locked
                    ? 'cursor-not-allowed text-slate-500'
                    : 'cursor-pointer text-slate-600 hover:bg-slate-100 hover:text-slate-900'
                }`}
              >
                {link[lang]}
                {link.locked && <Lock aria-hidden className="size-3 shrink-0" />}
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
