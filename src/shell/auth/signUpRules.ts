import type { TextKey } from '../../foundation/text/dictionary'

/** What the sign-up form holds. The phone has its 9 national digits, without the country code. */
export interface SignUpValues {
  fullName: string
  companyName: string
  businessField: string
  email: string
  phone: string
  password: string
}

export const EMAIL_PATTERN = /^[a-z0-9](?:[a-z0-9._%+-]*[a-z0-9])?@(?:[a-z0-9](?:[a-z0-9-]*[a-z0-9])?\.)+[a-z]{2,}$/i

/** A Saudi mobile number without its leading 0. */
export const MOBILE_PATTERN = /^5\d{8}$/

export const PASSWORD_MIN = 8

/** The error key of each field that can't be sent as it is. */
export type SignUpErrors = Partial<Record<keyof SignUpValues, TextKey>>

export function validateSignUp(values: SignUpValues): SignUpErrors {
  const errors: SignUpErrors = {}
  const email = values.email.trim()
  if (values.fullName.trim().length < 3) errors.fullName = 'reg_err_fullname'
  if (values.companyName.trim().length < 2) errors.companyName = 'reg_err_company'
  if (values.businessField.trim().length < 2) errors.businessField = 'reg_err_field'
  if (email.length > 254 || email.includes('..') || !EMAIL_PATTERN.test(email)) errors.email = 'reg_err_email'
  if (!MOBILE_PATTERN.test(values.phone)) errors.phone = 'reg_err_phone'
  if (values.password.length < PASSWORD_MIN) errors.password = 'reg_err_password'
  return errors
}

/** The service sends no second mail sooner. */
export const RESEND_AFTER_S = 60

/** Where the mailed confirmation leads back to: this page, without what its address carries now. */
export const confirmationAddress = ({ origin, pathname }: Location): string => origin + pathname
