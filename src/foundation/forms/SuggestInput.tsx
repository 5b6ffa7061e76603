import { type ComponentProps, type KeyboardEvent, useEffect, useId, useMemo, useRef, useState } from 'react'
import { OneLine } from '../kit/OneLine'
import { inputCls } from '../kit/theme'

export interface Suggestion {
  /** What the field takes when this is chosen. */
  value: string
  /** What it stands for, when the value alone doesn't tell. */
  label?: string
  /** What tells it from another one of the same value, with the record that it is. */
  hint?: string
  id?: string
}

/** The few suggestions for a text: at once, or once the server has answered. */
export type Suggest = (text: string) => Suggestion[] | Promise<Suggestion[]>

interface SuggestInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type' | 'list'> {
  value: string
  /** Called for every change; `chosen` when the text came from the list, with the id of the record that it stands for. */
  onText: (text: string, chosen: boolean, id?: string) => void
  /** Asked at every keystroke while the list is open, so this has to be quick. */
  suggest: Suggest
  /** Enter takes the first suggestion, where the text is a search rather than a value of its own. */
  takesFirst?: boolean
  /** So does leaving the field by Tab, where only what is suggested can be stored. */
  tabTakes?: boolean
  /** Grows with its text, where that can be long. */
  wraps?: boolean
  'data-testid'?: string
}

const NONE: Suggestion[] = []
const UNASKED = { asked: null, suggestions: NONE }

/** What is suggested for a text. While the server looks, that of the text before stays, so that the list doesn't flicker. */
function useSuggestions(suggest: Suggest, text: string, open: boolean) {
  const asked = useMemo(() => (open ? suggest(text) : NONE), [open, suggest, text])
  const [answer, setAnswer] = useState<{ asked: unknown; suggestions: Suggestion[] }>(UNASKED)
  useEffect(() => {
    if (Array.isArray(asked)) return setAnswer(UNASKED)
    let latest = true
    const take = (suggestions: Suggestion[]) => latest && setAnswer({ asked, suggestions })
    asked.then(take, () => take(NONE))
    return () => {
      latest = false
    }
  }, [asked])
  if (Array.isArray(asked)) return { suggestions: asked, pending: false }
  return { suggestions: answer.suggestions, pending: answer.asked !== asked }
}

/** Has the page do what a key press did too early. */
export const pressEnter = (field: HTMLElement) =>
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }))

const bringIntoView = (list: HTMLElement | null) => list?.scrollIntoView({ block: 'nearest' })

/** A text field that takes any text and suggests some, out of thousands. */
export function SuggestInput(props: SuggestInputProps) {
  const { value, onText, suggest, takesFirst = false, tabTakes = false, wraps, className = inputCls, ...others } = props
  const { onKeyDown, onBlur, ...attributes } = others
  // Both take what the other does.
  const Field = (wraps ? 'textarea' : 'input') as 'input'
  const listId = useId()
  const [open, setOpen] = useState(false)
  const [active, setActive] = useState(-1)
  const { suggestions, pending } = useSuggestions(suggest, value, open)
  const shown = open && suggestions.length > 0
  /** The field, once Enter was pressed in it too early. */
  const hurried = useRef<HTMLInputElement>(null)
  useEffect(() => {
    const field = hurried.current
    if (pending || !field) return
    hurried.current = null
    // After this rendering, which the form may have to follow by another at once.
    queueMicrotask(() => pressEnter(field))
  }, [pending])

  const show = (at: number) => {
    setOpen(true)
    setActive(at)
  }

  function pressKey(event: KeyboardEvent<HTMLInputElement>) {
    const last = suggestions.length - 1
    if (event.key === 'Enter' && pending && takesFirst && value.trim()) {
      // Whoever types faster than the server answers means what it will find, not what it found before.
      event.preventDefault()
      event.stopPropagation()
      hurried.current = event.currentTarget
      return
    }
    if (event.key === 'ArrowDown') {
      event.preventDefault()
      show(active < last ? active + 1 : 0)
    } else if (event.key === 'ArrowUp' && shown) {
      event.preventDefault()
      show(active > 0 ? active - 1 : last)
    } else if (event.key === 'Escape' && shown) {
      // Only the list closes, not the dialog around it.
      event.stopPropagation()
      setOpen(false)
    } else if (event.key === 'Tab' && tabTakes && shown && suggestions[active]) {
      onText(suggestions[active].value, true, suggestions[active].id)
    } else if (event.key === 'Enter') {
      setOpen(false)
      if (shown && suggestions[active]) {
        event.preventDefault()
        onText(suggestions[active].value, true, suggestions[active].id)
      }
    }
    onKeyDown?.(event)
  }

  return (
    <span className="relative block">
      <Field
        {...(wraps && { rows: 1 })}
        autoComplete="off"
        {...attributes}
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={shown}
        aria-controls={shown ? listId : undefined}
        aria-activedescendant={shown && active >= 0 ? `${listId}-${active}` : undefined}
        value={value}
        onChange={({ target }) => {
          hurried.current = null
          show(takesFirst && target.value.trim() ? 0 : -1)
          onText(target.value, false)
        }}
        onKeyDown={pressKey}
        onClick={() => value === '' && show(-1)}
        onBlur={event => {
          setOpen(false)
          hurried.current = null
          onBlur?.(event)
        }}
        className={className}
      />
      {shown && (
        <div
          ref={bringIntoView}
          id={listId}
          role="listbox"
          className="absolute start-0 top-full z-10 mt-1 w-max min-w-full max-w-[min(24rem,100vw-4rem)] overflow-hidden rounded-lg border border-slate-200 bg-white py-1 shadow-lg"
        >
          {suggestions.map(({ value: text, label, id, hint = label && text }, at) => (
            // biome-ignore lint/a11y/useFocusableInteractive: the focus stays in the field
            // biome-ignore lint/a11y/useKeyWithClickEvents: keys choose in the field
            <div
              // biome-ignore lint/suspicious/noArrayIndexKey: two records can have the same name
              key={at}
              id={`${listId}-${at}`}
              role="option"
              aria-selected={at === active}
              onMouseDown={event => event.preventDefault()}
              onClick={event => {
                // The caption around would send the focus back into the field.
                event.preventDefault()
                setOpen(false)
                onText(text, true, id)
              }}
              className={`flex cursor-pointer items-baseline gap-4 px-3 py-1.5 text-sm ${at === active ? 'bg-brand-soft' : 'hover:bg-slate-50'}`}
            >
              <OneLine text={label ?? text} className="grow" />
              {hint && <bdi className="shrink-0 text-xs text-slate-600">{hint}</bdi>}
            </div>
          ))}
        </div>
      )}
    </span>
  )
}
