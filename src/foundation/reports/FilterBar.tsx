/*
 * Draws the controls that narrow a list: a period, its two dates when it is a custom one, a party
 * and a search text. The values and their setters come from the caller, and each change goes
 * straight to a setter; no rows are filtered here. The only state of its own is whether the
 * controls are unfolded on a narrow screen. Which parts show there is decided by CSS classes, so
 * folding them away clears no filter.
 */
import { ListFilter } from 'lucide-react'
import { useId, useState } from 'react'
import { DateInput } from '../kit/fields'
import { Segments } from '../kit/Segments'
import { inputCls, secondaryBtnCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { pickLang } from '../text/pickLang'
import { PERIOD_LABELS, PERIOD_PRESETS } from './periods'
import { SearchBox } from './SearchBox'
import { reportText } from './texts'
import type { FilterBarState } from './usePeriodFilter'

/**
 * The added props only shape the display. Hiding the party field doesn't reset the party value.
 */
interface FilterBarProps extends FilterBarState {
  partyLabel?: string
  placeholder?: string
  hideParty?: boolean
}

// Browsers draw all suggestions at once, and nobody reads more.
const MAX_SUGGESTIONS = 50

/** Period, party and search of a list, side by side where there is room. */
export function FilterBar(props: FilterBarProps) {
  const { id, period, from, to, party, parties, q, partyLabel, placeholder, hideParty } = props
  const { lang } = useLanguage()
  // Ties the party input to its datalist by an id that stays unique when several bars are on one
  // page.
  const suggestions = useId()
  // A phone shows the search, and behind a button that names the period the rest.
  const [unfolded, setUnfolded] = useState(false)
  // Hides only below the sm width. From there up everything shows, whatever the state, and the
  // button itself is gone.
  const phoneCls = unfolded ? '' : 'max-sm:hidden'
  // An empty party is contained in every name, so the first 50 names are offered before anything
  // is typed.
  const typed = party.toLowerCase()
  // Typing "al" finds both "Amal" and "Salma". The cut comes after the filter, so a match far down
  // a long list is still offered. The names also serve as React keys, so parties should hold each
  // name once.
  const matching = hideParty ? [] : parties.filter(name => name.toLowerCase().includes(typed)).slice(0, MAX_SUGGESTIONS)
  const fromText = reportText(lang, 'from')
  // Used twice: as the visible word between the two dates and as the spoken label of the second.
  const toText = reportText(lang, 'to')

  // On a phone the search and the button are moved to the front, and the unfolded controls follow
  // below them.
  return (
    <div data-testid={`${id}-filters`} className="flex flex-wrap items-center gap-2 sm:gap-3">
      <div className={`min-w-0 max-w-full ${phoneCls}`}>
        <Segments
          options={PERIOD_PRESETS.map(key => ({ key, label: pickLang(PERIOD_LABELS[key], lang) }))}
          selected={period}
          onSelect={props.setPeriod}
          testId={`${id}-period`}
        />
      </div>

      {period === 'custom' && (
        <div className={`flex items-center gap-2 text-sm text-slate-600 ${phoneCls}`}>
          <DateInput
            data-testid={`${id}-from`}
            aria-label={fromText}
            value={from}
            onChange={({ target }) => props.setFrom(target.value)}
            className="w-38"
          />
          {toText}
          <DateInput
            data-testid={`${id}-to`}
            aria-label={toText}
            value={to}
            onChange={({ target }) => props.setTo(target.value)}
            className="w-38"
          />
        </div>
      )}

      {!hideParty && (
        <label className={`flex min-w-0 items-center gap-2 text-sm text-slate-600 max-sm:w-full ${phoneCls}`}>
          <span className="shrink-0">{partyLabel}</span>
          <input
            data-testid={`${id}-party`}
            list={suggestions}
            value={party}
            placeholder={reportText(lang, 'all')}
            onChange={event => props.setParty(event.target.value)}
            className={`${inputCls} sm:w-40`}
          />
          <datalist id={suggestions}>
            {matching.map(name => (
              <option key={name} value={name} />
            ))}
          </datalist>
        </label>
      )}

      <div className="flex min-w-0 flex-1 basis-56 max-sm:order-first max-sm:basis-0 sm:max-w-64">
        <SearchBox testId={`${id}-q`} value={q} onChange={props.setQ} placeholder={placeholder} />
      </div>
      <button
        type="button"
        data-testid={`${id}-unfold`}
        aria-expanded={unfolded}
        onClick={() => setUnfolded(!unfolded)}
        className={`${secondaryBtnCls} max-sm:order-first sm:hidden`}
      >
        <ListFilter aria-hidden className="size-4" />
        {pickLang(PERIOD_LABELS[period], lang)}
      </button>
    </div>
  )
}
