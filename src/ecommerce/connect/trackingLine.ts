import { backendAddress } from '../../foundation/backend/address'
import type { EcomStore } from '../../foundation/backend/schema'

/** Where the servers of stores call. */
export const ECOM_API_BASE = `${backendAddress.url}/functions/v1/ecom-api`
/** What every page of a store loads to have its visitors counted. */
export const ECOM_TRACK_SCRIPT = `${backendAddress.url}/functions/v1/ecom-track/t.js`

export const trackingLine = (script: string, token: string): string =>
  `<script src="${script}" data-token="${token}" defer></script>`

/** The line for a store's pages; null as long as its visitors aren't counted. */
export const trackingLineOf = ({ track_enabled, track_token }: Pick<EcomStore, 'track_enabled' | 'track_token'>) =>
  track_enabled && track_token ? trackingLine(ECOM_TRACK_SCRIPT, track_token) : null
