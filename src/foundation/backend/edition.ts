import { uid } from '../text/uid'

/** Lets the server tell the saves of a form from those of colleagues, for a document that is written whole. */
export const newEdition = (document?: { edition: string | null }) => ({
  edition: uid(),
  follows: document?.edition ?? null,
})
