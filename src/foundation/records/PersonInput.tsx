import { type ComponentProps, useMemo } from 'react'
import { FindInput } from '../forms/FindInput'
import { type Chosen, type PersonKind, personSearch, usePeople } from './people'
import { useKnown } from './peopleFinder'

interface PersonInputProps extends Omit<ComponentProps<typeof FindInput>, 'value' | 'nameOf' | 'find' | 'onFound'> {
  kind: PersonKind
  /** Those to choose from, where they aren't all of the kind. */
  among?: Chosen
  /** The id of the chosen one; empty while there is none. */
  value: string
  /** Gets the name as well, for records that keep it; both are empty once nobody is chosen any more. */
  onChoose: (id: string, name: string) => void
  /** What the record calls the chosen one, in case the register doesn't know him any more. */
  knownAs?: string
  'data-testid'?: string
}

/** Finds an employee, a customer or a supplier by typing. */
export function PersonInput({ kind, among, value, onChoose, knownAs, ...attributes }: PersonInputProps) {
  const people = usePeople(kind, among)
  const search = useMemo(() => personSearch(people), [people])
  // Whom the page was opened for, it may not know yet.
  useKnown(people, knownAs ? '' : value)
  return (
    <FindInput
      {...attributes}
      value={value}
      nameOf={id => search.labelOf(id) ?? (knownAs || '…')}
      find={search.find}
      onFound={id => onChoose(id, search.nameOf(id) ?? '')}
    />
  )
}
