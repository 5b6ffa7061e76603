import { secretText } from '../../../src/foundation/text/secretText.ts'
import { serveOperator } from '../_shared/serveOperator.ts'
import { Refusal } from '../_shared/serveUsers.ts'

/** Read out over the phone, so without letters and digits that are taken for each other. */
const PASSWORD_SIGNS = 'abcdefghjkmnpqrstuvwxyz23456789'

/** What the operator does with the accounts of others: lets a company's owner in who is locked out. */
serveOperator(async ({ service, body }) => {
  const { action, email } = body
  if (action !== 'reset-password' || typeof email !== 'string' || !email.trim()) throw new Refusal('missing_fields')
  if (!email.includes('@')) throw new Refusal('invalid_email')

  const { data: account } = await service.rpc('company_owner_of_address', { p_email: email }).throwOnError()
  if (!account) throw new Refusal('login_account_not_found', 404)

  // A new password ends all sessions of the account.
  const password = Array.from({ length: 4 }, () => secretText(PASSWORD_SIGNS, 4)).join('-')
  const { error } = await service.auth.admin.updateUserById(account, {
    password,
    user_metadata: { must_change_password: true, password_from: 'support' },
  })
  if (error) throw error
  return { temp_password: password }
})
