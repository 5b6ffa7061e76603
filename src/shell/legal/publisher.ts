import { publisherAddressLine } from '../../foundation/reference/publisher'
import { PUBLISHER_DEFAULTS } from '../../foundation/reference/publisherDefaults'

const { name_ar, name_en, cr_number, vat_number } = PUBLISHER_DEFAULTS

/** Who runs the service, as the legal texts quote it. */
export const LEGAL_PUBLISHER = {
  name: name_ar,
  nameEn: name_en,
  cr: cr_number,
  vat: vat_number,
  address: publisherAddressLine('ar', PUBLISHER_DEFAULTS),
  addressEn: publisherAddressLine('en', PUBLISHER_DEFAULTS),
  // Set both to the mailbox once there is one.
  email: '[بريد الشؤون القانونية والخصوصية]',
  emailEn: '[legal and privacy mailbox]',
}
