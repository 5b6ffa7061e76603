import { createContext } from 'react'
import { createStore } from '../../store'

/** The dialog around a form. */
export interface DialogAround {
  /** Closes the dialog, after a question where something typed would be lost. */
  leave: () => void
  /** Closes the dialog because its record was saved. */
  close: () => void
}

/** Null on a page. */
export const DialogContext = createContext<DialogAround | null>(null)

/** How many dialogs cover the page, for what is drawn in another way below them. */
export const openDialogs = createStore({ count: 0 })

/** Whether a dialog covers the page, whose own shortcuts rest meanwhile. */
export const isDialogOpen = (): boolean => openDialogs.get().count > 0
