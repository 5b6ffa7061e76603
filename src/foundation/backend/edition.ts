import { uid } from '../text/uid'
import { formAtWork } from './formWork'

/**
 * Goes along with a document that its form writes whole: so the server tells the form's own saves from those of colleagues,
 * which it must not undo.
 */
export const editionOf = (document?: { edition: string | null }) => ({
  edition: formAtWork()?.id ?? uid(),
  follows: document?.edition ?? null,
})
