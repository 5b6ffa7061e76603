import { useId } from 'react'
import { DateInput } from '../kit/fields'
import { Segments } from '../kit/Segments'
import { inputCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { pickLang } from '../text/pickLang'
import { PERIOD_LABELS, PERIOD_PRESETS } from './periods'
import { SearchBox } from './SearchBox'
import { reportText } from './texts'
import type { FilterBarState } from './usePeriodFilter'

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
  const suggestions = useId()
  const typed = party.toLowerCase()
  const matching = hideParty ? [] : parties.filter(name => name.toLowerCase().includes(typed)).slice(0, MAX_SUGGESTIONS)
  const fromText = reportText(lang, 'from')
  const toText = reportText(lang, 'to')

  return (
    <div data-testid={`${id}-filters`} className="flex flex-wrap items-center gap-3">
      <Segments
        options={PERIOD_PRESETS.map(key => ({ key, label: pickLang(PERIOD_LABELS[key], lang) }))}
        selected={period}
        onSelect={props.setPeriod}
        testId={`${id}-period`}
      />

      {period === 'custom' && (
        <div className="flex items-center gap-2 text-sm text-slate-600">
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
        <label className="flex min-w-0 items-center gap-2 text-sm text-slate-600 max-sm:w-full">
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

      <div className="w-full min-w-0 sm:max-w-64 sm:flex-1 sm:basis-56">
        <SearchBox testId={`${id}-q`} value={q} onChange={props.setQ} placeholder={placeholder} />
      </div>
    </div>
  )
}
