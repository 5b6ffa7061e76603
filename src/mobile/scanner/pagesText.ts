import { fillCounts } from '../../foundation/text/fillCounts'

/** How many pages a document has. */
export const pagesText = ({ length }: Blob[]): string =>
  fillCounts('{n:صفحة واحدة|صفحتان|# صفحات|# صفحة}', { n: length })
