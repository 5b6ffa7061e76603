/*
 * Binds invoice posting to the shared tables once, when the module loads, so callers pass no
 * tables.
 */
import { salesPosting } from '../../../sales/posting'
import { sharedTables } from '../sharedTables'

export const { addInvoice, addInvoiceNote } = salesPosting(sharedTables)
