import { createContext, type ReactNode, useContext, useState } from 'react'
import { clamp } from '../../foundation/ads/guards'
import { hex6 } from '../../foundation/ads/stickers'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { inputCls } from '../../foundation/kit/theme'
import { enteredAmount, roundCents } from '../../foundation/text/numbers'

// The small controls that all designers of the console are made of.

/** Stands for what shows through. */
export const checkerCls = 'bg-[repeating-conic-gradient(#e2e8f0_0_25%,#fff_0_50%)] bg-[length:20px_20px]'

const RowCaption = createContext('')

const captionCls = 'w-24 shrink-0 font-medium text-slate-600 text-sm leading-5'

interface EditorRowProps {
  caption: string
  children: ReactNode
  /** Several controls, each with a word of its own: then the caption belongs to none of them. */
  several?: boolean
}

/** A caption and its control in one line, below and above others of their kind. */
export const EditorRow = ({ caption, children, several }: EditorRowProps) => (
  <RowCaption value={caption}>
    {several ? (
      <fieldset aria-label={caption} className="mb-2 flex min-w-0 flex-wrap items-center gap-x-3">
        <span aria-hidden className={captionCls}>
          {caption}
        </span>
        {children}
      </fieldset>
    ) : (
      <FieldLabel
        label={<span className="block w-24 leading-5">{caption}</span>}
        className="mb-2! [&>label>span:first-child]:mb-0 [&>label>span:first-child]:shrink-0 [&>label]:flex [&>label]:items-center [&>label]:gap-3"
      >
        {children}
      </FieldLabel>
    )}
  </RowCaption>
)

interface Range {
  min: number
  max: number
  step?: number
}

/** What a typed number counts as in its range; null for what is no number. */
export function typedInRange(text: string, { min, max, step = 1 }: Range): number | null {
  const entry = enteredAmount(text)
  const number = Number(entry)
  if (!entry || !Number.isFinite(number)) return null
  // A wide step is for the hand: whoever types knows the exact number.
  return roundCents(clamp(step >= 1 ? Math.round(number) : Math.round(number / step) * step, min, max))
}

interface RangeFieldProps extends Range {
  value: number
  onChange: (value: number) => void
  testId?: string
}

/** A number to be pushed about, or typed. */
export function RangeField({ value, min, max, step = 1, onChange, testId }: RangeFieldProps) {
  const caption = useContext(RowCaption)
  const [typed, setTyped] = useState<string>()

  function commit() {
    const number = typedInRange(typed ?? '', { min, max, step })
    setTyped(undefined)
    if (number !== null) onChange(number)
  }

  return (
    <span className="flex min-w-0 grow items-center gap-2">
      <input
        type="range"
        // More is to the right in every language, as on the stage.
        dir="ltr"
        data-testid={testId}
        min={min}
        max={max}
        step={step}
        value={value}
        onChange={({ target }) => {
          setTyped(undefined)
          onChange(Number(target.value))
        }}
        className="w-0 min-w-0 grow cursor-pointer accent-brand"
      />
      <input
        dir="ltr"
        inputMode="decimal"
        autoComplete="off"
        aria-label={caption}
        data-testid={testId && `${testId}-num`}
        value={typed ?? roundCents(value)}
        onChange={({ target }) => setTyped(target.value)}
        onBlur={commit}
        onKeyDown={event => {
          if (event.key !== 'Enter') return
          // The form around isn't meant.
          event.preventDefault()
          commit()
        }}
        className={`${inputCls} w-14! shrink-0 px-1! py-1! text-center`}
      />
    </span>
  )
}

interface ColorFieldProps {
  value: string
  /** Where no caption stands beside it. */
  name?: string
  onChange: (colour: string) => void
  testId?: string
}

export const ColorField = ({ value, name, onChange, testId }: ColorFieldProps) => (
  <span className="flex items-center gap-2">
    <input
      type="color"
      aria-label={name}
      data-testid={testId}
      // The picker knows no other way to write a colour.
      value={hex6(value) === value ? value : '#ffffff'}
      onChange={({ target }) => onChange(target.value)}
      className="h-8 w-11 cursor-pointer rounded-md border border-slate-300 bg-white p-0.5"
    />
    <bdi dir="ltr" className="font-mono text-slate-600 text-xs">
      {value}
    </bdi>
  </span>
)

interface CaptionProps {
  caption: string
}

export const RangeRow = ({ caption, ...range }: RangeFieldProps & CaptionProps) => (
  <EditorRow caption={caption}>
    <RangeField {...range} />
  </EditorRow>
)

export const ColorRow = ({ caption, ...colour }: ColorFieldProps & CaptionProps) => (
  <EditorRow caption={caption}>
    <ColorField {...colour} />
  </EditorRow>
)
