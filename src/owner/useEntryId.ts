import { useRef } from 'react'
import { uid } from '../foundation/text/uid'

/** Gives what is sent an id: whoever sends the same again after a lost answer means the same record. */
export function useEntryId() {
  const sent = useRef({ entry: '', id: '' })
  return (draft: unknown): string => {
    const entry = JSON.stringify(draft)
    if (sent.current.entry !== entry) sent.current = { entry, id: uid() }
    return sent.current.id
  }
}
