/*
 * Checks which text key each mapper gives for an error of the sign-in service. One table pairs a
 * mapper with a single refusal and the expected key; the other runs all five mappers over the same
 * two lost connections.
 */
import { AuthApiError, AuthRetryableFetchError } from '@supabase/supabase-js'
import { expect, test } from 'vitest'
import {
  accountPasswordErrorKey,
  newPasswordErrorKey,
  recoveryErrorKey,
  signInErrorKey,
  signUpErrorKey,
} from './authErrors'

/**
 * The status is 400 unless a row says otherwise, so a row that is about the status has to pass 429
 * itself.
 */
const refused = (message: string, code?: string, status = 400) => new AuthApiError(message, status, code)
// Browsers word a lost connection each in its own way, and a broken server sends no words at all.
const lost = [new AuthRetryableFetchError('Load failed', 0), new AuthRetryableFetchError('{}', 502)]

// The wording and the code are both tried, since either may carry the reason. Sign-in and sign-up
// hand back an unmatched message as it is, and sign-in turns an empty one into 'conn_error'. The
// recovery row with an empty message matches by its status alone.
test.each([
  [signInErrorKey, refused('Email not confirmed'), 'email_not_confirmed'],
  [signInErrorKey, refused('Refused', 'email_not_confirmed'), 'email_not_confirmed'],
  [signInErrorKey, refused('Unexpected token < in JSON'), 'conn_error'],
  [signInErrorKey, refused('Invalid login credentials', 'invalid_credentials'), 'Invalid login credentials'],
  [signInErrorKey, refused(''), 'conn_error'],
  [signUpErrorKey, refused('Email rate limit exceeded'), 'signup_rate_limited'],
  [signUpErrorKey, refused('Wait', 'over_email_send_rate_limit', 429), 'signup_rate_limited'],
  [signUpErrorKey, refused('Password should be at least 8 characters'), 'reg_err_password'],
  [signUpErrorKey, refused('User already registered', 'user_already_exists'), 'User already registered'],
  [
    recoveryErrorKey,
    refused('For security purposes, you can only request this after 20 seconds'),
    'recovery_rate_limited',
  ],
  [recoveryErrorKey, refused('', undefined, 429), 'recovery_rate_limited'],
  [recoveryErrorKey, refused('Error sending recovery email'), 'recovery_send_failed'],
  [newPasswordErrorKey, refused('New password should be different from the old password.'), 'reset_same'],
  [newPasswordErrorKey, refused('Auth session missing!'), 'reset_failed'],
  [accountPasswordErrorKey, refused('Invalid login credentials'), 'wrong_account_password'],
  // The right password is refused too then.
  [accountPasswordErrorKey, refused('Request rate limit reached', undefined, 429), 'recovery_rate_limited'],
])('%o says of %o: %s', (keyOf, error, key) => {
  expect(keyOf(error)).toBe(key)
})

// The expected keys follow the order of the list: status 0 means that nothing answered, 502 that a
// server did without a usable answer.
test.each([signInErrorKey, signUpErrorKey, recoveryErrorKey, newPasswordErrorKey, accountPasswordErrorKey])(
  '%o knows a lost connection',
  keyOf => expect(lost.map(keyOf)).toEqual(['no_connection', 'no_answer']),
)
