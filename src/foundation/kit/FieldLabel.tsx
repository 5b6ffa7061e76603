import type { ReactNode } from 'react'

/** A caption over its control; a click on the caption focuses the control. */
export function FieldLabel({ label, children }: { label: ReactNode; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children
    <label className="mb-4 block">
      <span className="mb-1.5 block text-sm font-medium text-slate-600">{label}</span>
      {children}
    </label>
  )
}
