import { createStore } from '../foundation/store'

/**
 * Whether only a part of the report on show is there: until the rest came nothing is written of it. Kept beside the screen,
 * which would draw its long table again for it.
 */
export const shownReport = createStore({ partial: false })
