import { migratedCopy } from '../backend/testing'

/** Migrates once for all test files; each of them starts from a copy. */
export default async function setUpDatabase(): Promise<void> {
  await migratedCopy()
}
