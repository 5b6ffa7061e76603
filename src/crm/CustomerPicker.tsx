import { type ComponentProps, useMemo } from 'react'
import type { Customer } from '../foundation/backend/schema'
import { FindInput } from '../foundation/kit/FindInput'
import { customerSearch } from './customerSearch'

interface CustomerPickerProps extends Omit<ComponentProps<typeof FindInput>, 'value' | 'nameOf' | 'find' | 'onFound'> {
  customers: readonly Customer[]
  /** The id of the chosen one; empty while there is none. */
  value: string
  onChoose: (id: string) => void
  'data-testid'?: string
}

/** Chooses one of very many customers. */
export function CustomerPicker({ customers, value, onChoose, ...attributes }: CustomerPickerProps) {
  const { find, nameOf } = useMemo(() => customerSearch(customers), [customers])
  return <FindInput {...attributes} value={value} nameOf={id => nameOf(id) ?? '…'} find={find} onFound={onChoose} />
}
