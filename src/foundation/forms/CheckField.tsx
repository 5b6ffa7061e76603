import type { ReactNode } from 'react'

interface CheckFieldProps {
  label: ReactNode
  checked: boolean
  onChange: (checked: boolean) => void
  disabled?: boolean
  /** Nothing is saved without it. */
  required?: boolean
  className?: string
  testId?: string
}

/** Something that holds or doesn't. Beside other fields it stands in line with their controls. */
export const CheckField = ({
  label,
  checked,
  onChange,
  disabled,
  required,
  className = '',
  testId,
}: CheckFieldProps) => (
  <label
    className={`flex cursor-pointer items-start gap-2.5 py-2 pointer-coarse:py-2.5 text-sm leading-5.5 text-slate-700 ${className}`}
  >
    <input
      type="checkbox"
      data-testid={testId}
      checked={checked}
      disabled={disabled}
      required={required}
      onChange={({ target }) => onChange(target.checked)}
      className="mt-0.75 size-4 shrink-0 cursor-pointer accent-brand"
    />
    <span className="min-w-0">{label}</span>
  </label>
)
