import { builtPages } from '../backend/buildPages'

/** Builds the pages once for all journeys. */
export default async function buildPages(): Promise<void> {
  await builtPages(console.log)
}
