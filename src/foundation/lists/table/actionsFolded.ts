import { createContext } from 'react'

/** Whether a table has no room for its actions side by side, so that each row keeps them in one menu. */
export const ActionsFolded = createContext(false)
