/*
 * Holds the class strings and small components that the mobile screens share: headers, avatars,
 * fields, and what stands in for a list that is loading or has failed. The inputs keep no text of
 * their own: the value comes from the parent and each change goes back to it, so a parent that
 * ignores `onChange` freezes the field. The refs used here are functions outside the components,
 * which keeps React from running them again at each drawing.
 */
import { ChevronRight, type LucideIcon } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { toLatinDigits } from '../foundation/text/numbers'
import { readDate, spacedDate } from '../foundation/text/typedDates'
import { avatarGradient, initialsOf } from './avatar'

/**
 * Others append classes to this. One that contradicts a class here needs the important mark, as in
 * `p-3!`, because the order within the attribute decides nothing.
 */
export const CARD = 'rounded-2xl border border-slate-200 bg-white p-4'
/**
 * At 16px, which `text-base` is by default, iOS Safari doesn't zoom in when the field gets the
 * focus.
 */
export const FIELD =
  'block min-h-11 w-full rounded-xl border border-slate-300 bg-white px-3 py-2 text-base disabled:bg-slate-100'
export const PRIMARY =
  'inline-flex min-h-11 items-center justify-center gap-2 rounded-xl bg-brand px-4 py-2 font-semibold text-white disabled:bg-slate-200 disabled:text-slate-600'
export const SECONDARY =
  'inline-flex min-h-11 items-center justify-center gap-2 rounded-xl border border-brand-line bg-white px-4 py-2 text-brand-dark disabled:text-slate-500'

/** Whatever opens is read from its top, however far somebody had scrolled before. */
export const atTop = (opened: HTMLElement | null): void => {
  // React calls a ref with the element when it is mounted and with null when it goes. As `atTop`
  // stays the same function, drawing the header again doesn't scroll, so typing below it leaves
  // the page where it is.
  if (opened) document.documentElement.scrollTop = 0
}

interface ServiceHeaderProps {
  title: string
  /** Before the title. */
  picture?: ReactNode
  /** Below the title. */
  about?: string | null
  onBack: () => void
  /** Beside the title. */
  children?: ReactNode
}

/** Stands above a screen that was opened from another one. */
export const ServiceHeader = ({ title, picture, about, onBack, children }: ServiceHeaderProps) => (
  <header ref={atTop} className="flex flex-wrap items-center gap-2">
    <div className="flex max-w-full grow items-center gap-2">
      <button
        type="button"
        data-testid="back"
        aria-label="رجوع"
        onClick={onBack}
        className="grid size-11 shrink-0 place-content-center rounded-xl border border-slate-200 bg-white text-brand-dark"
      >
        <ChevronRight aria-hidden className="size-5" />
      </button>
      {picture}
      <div className="min-w-0 grow">
        <h2 className="truncate text-lg font-semibold">{title}</h2>
        {about && <p className="truncate text-xs text-slate-600">{about}</p>}
      </div>
    </div>
    {children}
  </header>
)

interface InitialsAvatarProps {
  id: string
  name?: string | null
  photo?: string | null
  icon?: LucideIcon
  /**
   * Replaces the background that is otherwise derived from `id`.
   */
  bg?: string
}

/**
 * A photo wins over an icon, and an icon over the initials. The name matters for the initials
 * alone, so it can be absent where either of the others is given.
 */
export function InitialsAvatar({ id, name, photo, icon: Icon, bg }: InitialsAvatarProps) {
  if (photo) return <img src={photo} alt="" className="size-11 shrink-0 rounded-full object-cover" />
  return (
    <span
      aria-hidden
      style={{ background: bg ?? avatarGradient(id) }}
      className="grid size-11 shrink-0 place-content-center rounded-full font-semibold text-white"
    >
      {Icon ? <Icon className="size-5" /> : initialsOf(name)}
    </span>
  )
}

interface DateTextInputProps {
  label: string
  value: string
  /**
   * Gets the text after each keystroke, so it can be half a date. Whoever uses the value has to
   * check it.
   */
  onChange: (date: string) => void
  testId?: string
}

/** A date as it is typed on a keypad, which may have digits alone: the hyphens come by themselves. */
export function DateTextInput({ label, value, onChange, testId }: DateTextInputProps) {
  // Ties the label to its input by an id that differs for each field, so two dates can stand in
  // one form.
  const id = useId()
  return (
    <div className="grid grid-cols-1 gap-1">
      <label htmlFor={id} className="text-sm font-medium">
        {label}
      </label>
      <input
        id={id}
        data-testid={testId}
        dir="ltr"
        inputMode="numeric"
        placeholder="YYYY-MM-DD"
        maxLength={10}
        value={value}
        onChange={({ target }) => onChange(spacedDate(toLatinDigits(target.value)))}
        // Written otherwise, it is still a date: the 20th can begin like a year.
        onBlur={() => {
          // The hyphens were put in while typing, perhaps at the wrong places. "2012-20-26" is
          // read as it stands first; if that is no date, its bare digits "20122026" get a second
          // reading.
          const date = readDate(value) ?? readDate(value.replaceAll('-', ''))
          // What can't be read as a date stays as typed, and one already in the right form causes
          // no further change.
          if (date && date !== value) onChange(date)
        }}
        className={FIELD}
      />
    </div>
  )
}

interface SearchFieldProps {
  /** What it seeks. */
  label: string
  value: string
  onChange: (text: string) => void
  testId: string
  autoFocus?: boolean
}

/**
 * Written inline as a ref, this would be a new function at each drawing, and React would call it
 * each time and pull the focus back.
 */
const focus = (input: HTMLInputElement | null) => input?.focus()

/**
 * The label is also the placeholder, which vanishes once something is typed, so `aria-label` keeps
 * naming the field.
 */
export const SearchField = ({ label, value, onChange, testId, autoFocus }: SearchFieldProps) => (
  <input
    ref={autoFocus ? focus : undefined}
    type="search"
    data-testid={testId}
    aria-label={label}
    placeholder={label}
    value={value}
    onChange={event => onChange(event.target.value)}
    className={FIELD}
  />
)

/** Stands where a list is on its way. */
export const SkeletonList = ({ n = 3 }: { n?: number }) => (
  <div aria-hidden data-testid="skeleton" className="grid grid-cols-1 gap-2">
    {Array.from({ length: n }, (_, row) => row).map(row => (
      <span key={row} className="h-16 rounded-2xl bg-slate-200/70 motion-safe:animate-pulse" />
    ))}
  </div>
)

/** Says why there is nothing to see, and offers another try. */
export const LoadFailed = ({ text, onRetry }: { text: string; onRetry: () => void }) => (
  <section
    role="alert"
    data-testid="load-failed"
    className={`${CARD} grid grid-cols-1 gap-3 text-center text-sm leading-6`}
  >
    {text}
    <button type="button" onClick={onRetry} className={SECONDARY}>
      إعادة المحاولة
    </button>
  </section>
)
