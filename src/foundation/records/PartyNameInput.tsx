import { type ComponentProps, type FocusEvent, useMemo } from 'react'
import { SuggestInput } from '../forms/SuggestInput'
import { type People, peopleFinder, type Registered } from './peopleFinder'

interface PartyNameInputProps extends Omit<ComponentProps<typeof SuggestInput>, 'onText' | 'suggest'> {
  /** The register in which most of those are. */
  people: People<Registered>
  /** Gets the id of whoever has the name, empty for somebody in no register. */
  onParty: (name: string, id: string, chosen: boolean) => void
}

/** The name of a customer or a supplier, or of anybody else. Who is registered is called as the register spells it. */
export function PartyNameInput({ people, onParty, onBlur, ...attributes }: PartyNameInputProps) {
  const { named, suggest } = useMemo(() => peopleFinder(people), [people])

  function spellName(event: FocusEvent<HTMLInputElement>) {
    const known = named(attributes.value)
    if (known && known.name !== attributes.value) onParty(known.name, known.id, false)
    onBlur?.(event)
  }

  return (
    <SuggestInput
      {...attributes}
      suggest={suggest}
      onText={(name, chosen, id) => onParty(name, id ?? named(name)?.id ?? '', chosen)}
      onBlur={spellName}
    />
  )
}
