import { useServerPage } from '../../foundation/backend/serverPages'
import { latestRowsOf } from '../latestRows'

/** Stores that call all day leave thousands, of which the latest tell whether they are heard. */
const LATEST = 300

const readLog = latestRowsOf('ecom_sync_log')

/** The latest calls of the company's stores. */
export const useSyncLog = () => useServerPage(readLog, null, { size: LATEST })
