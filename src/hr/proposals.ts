import type { FormValues } from '../foundation/lists/crud/crudSpec'
import { isMissing } from '../foundation/lists/table/columns'

/**
 * Proposes values for a form that follow from a choice. With another choice others take their place, and only what somebody
 * typed himself stays.
 */
export function proposals() {
  let proposed: FormValues = {}
  return (values: FormValues, next: FormValues): FormValues => {
    const open = Object.entries(next).filter(
      ([key]) => isMissing(values[key]) || Number(values[key]) === 0 || values[key] === proposed[key],
    )
    proposed = { ...proposed, ...Object.fromEntries(open) }
    return Object.fromEntries(open)
  }
}
