import { createContext, type ReactNode, useContext, useId } from 'react'

const CaptionId = createContext<string | undefined>(undefined)

/**
 * Names a field by its caption alone. A field with buttons inside would otherwise be read with their names,
 * because they stand in its label too.
 */
export const useCaptionId = (): string | undefined => useContext(CaptionId)

/** A caption over its control; a click on the caption focuses the control. */
export function FieldLabel({ label, children }: { label: ReactNode; children: ReactNode }) {
  const id = useId()
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children
    <label className="mb-4 block">
      <span id={id} className="mb-1.5 block text-sm font-medium text-slate-600">
        {label}
      </span>
      <CaptionId value={id}>{children}</CaptionId>
    </label>
  )
}
