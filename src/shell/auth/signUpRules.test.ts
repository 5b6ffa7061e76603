/*
 * Checks the sign-up rules by changing single fields of a valid form and comparing the whole set
 * of errors, so an unexpected extra error fails a case too.
 */
import { expect, test } from 'vitest'
import { type SignUpValues, validateSignUp } from './signUpRules'

const values: SignUpValues = {
  fullName: 'سارة العتيبي',
  companyName: 'مخبز الحي',
  businessField: 'مخابز',
  email: 'sara@bakery.com.sa',
  phone: '512345678',
  password: '12345678',
}

/**
 * 61 characters, a valid domain label with its dot. Five of them make an address of 309 characters
 * that fits EMAIL_PATTERN, so the limit of 254 is what refuses it.
 */
const long = `${'a'.repeat(60)}.`

test.each<[string, Partial<SignUpValues>, object]>([
  ['as it should be', {}, {}],
  ['an address with blanks around it, a tag and a number', { email: ' s.a-ra+1@x-1.co ' }, {}],
  [
    'blanks count for nothing in names',
    { fullName: ' سا ', companyName: ' م ', businessField: '  ' },
    { fullName: 'reg_err_fullname', companyName: 'reg_err_company', businessField: 'reg_err_field' },
  ],
  ['a mobile with its leading 0', { phone: '051234567' }, { phone: 'reg_err_phone' }],
  ['eight digits of a mobile', { phone: '51234567' }, { phone: 'reg_err_phone' }],
  ['a short password', { password: '1234567' }, { password: 'reg_err_password' }],
  ...[
    '',
    'sara',
    'sara@bakery',
    '.sara@x.sa',
    'sara.@x.sa',
    'sa..ra@x.sa',
    's@-x.sa',
    's@x.s',
    'سارة@x.sa',
    `s@${long.repeat(5)}sa`,
  ].map((email): [string, Partial<SignUpValues>, object] => [
    `the address ${email}`,
    { email },
    { email: 'reg_err_email' },
  ]),
])('%s', (_, changes, errors) => {
  expect(validateSignUp({ ...values, ...changes })).toEqual(errors)
})
