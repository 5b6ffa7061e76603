import { type ComponentProps, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLanguage } from '../text/language'
import { withoutMarks } from '../text/ltr'
import { textSearch } from '../text/textSearch'
import { formText } from './formTexts'
import { SuggestInput } from './SuggestInput'

/** A record as it is chosen: what is stored, and what the user knows it by. */
export interface Found {
  value: string
  label: string
}

/** The likeliest few records for a typed text, for none the latest. Asked at every keystroke; the signal ends it. */
export type Find = (text: string, signal: AbortSignal) => Promise<Found[]>

const FEW = 8
const NOTHING: Found[] = []

/** Finds among records that the page holds. */
export function findAmong(records: readonly Found[]): Find {
  let search: ReturnType<typeof textSearch> | undefined
  return async text => {
    search ??= textSearch(records.map(({ label }) => withoutMarks(label)))
    return search(text, FEW).map(place => records[place])
  }
}

interface FindInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type' | 'list' | 'pattern'> {
  /** The chosen record; empty while there is none. */
  value: string
  /** What a record is known by that wasn't chosen here. */
  nameOf?: (value: string) => string | undefined
  find: Find
  onFound: (value: string) => void
  /** Why nothing was found, where that doesn't mean that it isn't on record. */
  noneFound?: string
}

/** A choice out of more records than a list can hold. */
export function FindInput({ value, nameOf, find, onFound, noneFound, onBlur, ...attributes }: FindInputProps) {
  const { lang } = useLanguage()
  const [typed, setTyped] = useState('')
  const [chosen, setChosen] = useState<Found>()
  const [answer, setAnswer] = useState<{ text: string; found: Found[] }>()
  const [visited, setVisited] = useState(false)
  const focused = useRef(false)

  const take = useEffectEvent((text: string, found: Found[]) => {
    setAnswer({ text, found })
    // Whoever types fast is in the next field before the answer comes.
    if (!focused.current) takeOnly(found)
  })
  const isOpen = visited && !value
  useEffect(() => {
    if (!isOpen) return
    const question = new AbortController()
    const answered = (found: Found[]) => !question.signal.aborted && take(typed, found)
    // Without an answer nobody knows whether it is on record.
    find(typed, question.signal).then(answered, () => {})
    return () => question.abort()
  }, [isOpen, typed, find])

  const unknown = noneFound ?? formText(lang, 'not_found')
  // What was found for an earlier text would be chosen by mistake.
  const found = answer?.text === typed ? answer.found : NOTHING
  const isUnknown = answer?.text === typed && found.length === 0
  const suggest = useCallback(() => found.map(({ value: id, label }) => ({ value: label, id })), [found])

  function choose(record: Found) {
    setTyped('')
    setChosen(record)
    onFound(record.value)
  }
  /** What was typed and left can mean only one record. */
  function takeOnly(records: Found[]) {
    if (!value && typed.trim() && records.length === 1) choose(records[0])
  }
  function enter(text: string, isChoice: boolean, id?: string) {
    // Two can be called the same.
    const record = isChoice ? found.find(({ value: one }) => one === id) : undefined
    if (record) return choose(record)
    setTyped(withoutMarks(text))
    if (value) onFound('')
  }

  return (
    <SuggestInput
      {...attributes}
      // A chosen record reads as in the list, in the direction of the page.
      style={value ? { unicodeBidi: 'isolate' } : undefined}
      takesFirst
      tabTakes
      value={value ? ((chosen?.value === value ? chosen.label : nameOf?.(value)) ?? value) : typed}
      suggest={suggest}
      onText={enter}
      onBlur={event => {
        focused.current = false
        takeOnly(found)
        onBlur?.(event)
      }}
      onFocus={({ target }) => {
        focused.current = true
        setVisited(true)
        // Another choice begins with typing.
        target.select()
      }}
      // What was typed is no choice yet.
      pattern={value || !typed ? undefined : '[^\\s\\S]'}
      title={value || !typed ? undefined : isUnknown ? unknown : formText(lang, 'not_chosen')}
    />
  )
}
