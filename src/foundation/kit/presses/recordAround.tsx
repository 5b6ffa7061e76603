import { createContext, type ReactNode, useContext, useId } from 'react'

/** The id of what names the record around, such as the first cell of its row; several with a blank between them. */
export const RecordAround = createContext<string | undefined>(undefined)

/** Around a record that is no row of a table. Its buttons also say what its `RecordName` holds. */
export const AboutRecord = ({ children }: { children: ReactNode }) => (
  <RecordAround value={useId()}>{children}</RecordAround>
)

export const RecordName = ({ children }: { children: ReactNode }) => (
  <span id={useContext(RecordAround)}>{children}</span>
)

/**
 * Lets a button say with which record it does something, to whom doesn't see beside which one it stands: "Delete Sara Ali".
 * Buttons of one component tell their names apart by a part of it.
 */
export function useAboutRecord() {
  const own = useId()
  const record = useContext(RecordAround)
  return (part = '') => (record ? { id: own + part, 'aria-labelledby': `${own}${part} ${record}` } : undefined)
}
