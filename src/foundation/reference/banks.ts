import { textOf } from '../text/numbers'

/** Saudi banks by the code that their IBANs carry. */
export const SAUDI_BANKS = [
  { code: '80', ar: 'مصرف الراجحي', en: 'Al Rajhi Bank' },
  { code: '10', ar: 'البنك الأهلي السعودي (SNB)', en: 'Saudi National Bank (SNB)' },
  { code: '20', ar: 'بنك الرياض', en: 'Riyad Bank' },
  { code: '45', ar: 'البنك السعودي الأول (ساب)', en: 'Saudi Awwal Bank (SAB)' },
  { code: '55', ar: 'البنك السعودي الفرنسي', en: 'Banque Saudi Fransi' },
  { code: '05', ar: 'مصرف الإنماء', en: 'Alinma Bank' },
  { code: '15', ar: 'بنك البلاد', en: 'Bank AlBilad' },
  { code: '60', ar: 'بنك الجزيرة', en: 'Bank AlJazira' },
  { code: '30', ar: 'البنك العربي الوطني', en: 'Arab National Bank' },
  { code: '65', ar: 'البنك السعودي للاستثمار', en: 'Saudi Investment Bank' },
  { code: '90', ar: 'بنك الخليج الدولي', en: 'Gulf International Bank' },
  { code: '71', ar: 'بنك STC', en: 'STC Bank' },
]

/** "SA", two check digits, two of the bank, eighteen of the account. */
const SAUDI_IBAN = /^SA\d{22}$/

export const normalizeIban = (value: unknown): string => textOf(value).replace(/\s/g, '').toUpperCase()

/** Whether a Saudi IBAN's check digits are right (ISO 7064, MOD 97-10). */
export function isSaudiIban(value: unknown): boolean {
  const iban = normalizeIban(value)
  if (!hasIbanForm(iban)) return false
  const digits = (iban.slice(4) + iban.slice(0, 4)).replace(/[A-Z]/g, letter => String(Number.parseInt(letter, 36)))
  return [...digits].reduce((remainder, digit) => (remainder * 10 + Number(digit)) % 97, 0) === 1
}

/** Whether it is as long as a Saudi IBAN and made like one, so that only its digits can be wrong. */
export const hasIbanForm = (value: unknown): boolean => SAUDI_IBAN.test(normalizeIban(value))

/** The bank that an IBAN names, also while its check digits are wrong. */
export function bankOfIban(value: unknown): (typeof SAUDI_BANKS)[number] | null {
  const iban = normalizeIban(value)
  return (hasIbanForm(iban) && SAUDI_BANKS.find(bank => bank.code === iban.slice(4, 6))) || null
}

export const groupIban = (value: unknown): string => normalizeIban(value).replace(/.{4}(?=.)/g, '$& ')
