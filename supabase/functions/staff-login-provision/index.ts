import { isLoginEmail, MIN_PASSWORD_LENGTH, type StaffLoginRequest } from '../../../src/hr/staffLogin/staffLogin.ts'
import { type Call, Refusal, serveUsers } from '../_shared/serveUsers.ts'

/** Gives an employee a sign-in of their own, changes it, or stops it. Only the company's owner may. */
serveUsers(async call => {
  const { caller, userId } = call
  const request = readRequest(call.body)
  const company = await caller.from('companies').select('id').eq('id', userId).maybeSingle().throwOnError()
  if (!company.data) throw new Refusal('owner_only', 403)
  const employee = await caller.from('employees').select('id').eq('id', request.staff_id).maybeSingle().throwOnError()
  if (!employee.data) throw new Refusal('no_employee', 404)

  if (request.action === 'disable') {
    const { error } = await caller.rpc('disable_staff_login', { p_employee: request.staff_id })
    if (error) throw error.message === 'no_login' ? new Refusal('no_login', 404) : error
    return {}
  }

  if (!isLoginEmail(request.email)) throw new Refusal('bad_email')
  if (request.password !== undefined && request.password.length < MIN_PASSWORD_LENGTH)
    throw new Refusal('weak_password')
  // The rights come last: an account that is on its way has none, and the same call again finishes it.
  await saveAccount(call, request)
  await caller
    .rpc('save_staff_login', {
      p_employee: request.staff_id,
      p_email: request.email,
      p_is_admin: request.is_admin ?? null,
      p_views: request.permissions.views,
      p_approvals: request.permissions.approvals,
      // A new password is for somebody who is to come in. Whatever else is changed leaves a disabled login as it is.
      p_opens: request.opens || request.password !== undefined,
    })
    .throwOnError()
  return {}
})

/** Gives the employee's account this address and password, and makes it if there is none. */
async function saveAccount({ service, userId: company }: Call, request: StaffLoginRequest): Promise<void> {
  const { staff_id, email, password } = request

  async function ownAccount(): Promise<string | undefined> {
    const login = service.from('staff_logins').select('user_id').match({ company_id: company, staff_id })
    return (await login.maybeSingle().throwOnError()).data?.user_id
  }

  let account = await ownAccount()
  const { data: holder } = await service
    .rpc('account_of_address', { p_email: email })
    .maybeSingle<{ user_id: string; company_id: string; left_behind: boolean; employee: string | null }>()
    .throwOnError()
  const isAnothers = holder && holder.user_id !== account
  if (isAnothers) {
    if (holder.company_id !== company) throw new Refusal('email_in_use')
    if (!holder.left_behind) {
      throw holder.employee ? new Refusal('email_of_colleague', 400, holder.employee) : new Refusal('create_failed')
    }
  }
  if (!account && !password) throw new Refusal('weak_password')

  const { admin } = service.auth
  if (isAnothers) await admin.deleteUser(holder.user_id)
  const changes = {
    email,
    email_confirm: true,
    ...(password && { password, user_metadata: { must_change_password: true } }),
  }
  if (!account) {
    const { error } = await admin.createUser({ ...changes, app_metadata: { company_id: company, staff_id } })
    if (!error) return
    // The same call may have come twice, and the other one was quicker.
    account = await ownAccount()
    if (!account) throw refusalOf(error)
  }
  const { error } = await admin.updateUserById(account, changes)
  if (error) throw refusalOf(error)
}

function refusalOf(error: { code?: string }): Refusal {
  if (error.code === 'weak_password') return new Refusal('weak_password')
  if (error.code === 'validation_failed' || error.code === 'email_address_invalid') return new Refusal('bad_email')
  console.error(error)
  return new Refusal('create_failed')
}

/** Anybody can call, so nothing is taken for what it should be. */
function readRequest(body: Call['body']): StaffLoginRequest {
  const { action, email = '', password, staff_id, is_admin, opens } = body
  const permissions = { views: [], approvals: [], ...(body.permissions as object | undefined) }
  if (
    (action !== 'upsert' && action !== 'disable') ||
    typeof email !== 'string' ||
    (password !== undefined && typeof password !== 'string') ||
    typeof staff_id !== 'string' ||
    !areTexts(permissions.views) ||
    !areTexts(permissions.approvals)
  ) {
    throw new Refusal('bad_request')
  }
  return {
    action,
    email: email.trim().toLowerCase(),
    password: password || undefined,
    staff_id,
    is_admin: typeof is_admin === 'boolean' ? is_admin : undefined,
    opens: opens === true,
    permissions,
  }
}

const areTexts = (list: unknown): list is string[] =>
  Array.isArray(list) && list.every(value => typeof value === 'string')
