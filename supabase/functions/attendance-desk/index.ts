import { deskCheck, type PhoneOwner } from '../../../src/attendance/phone/phoneDay.ts'
import { Refusal, serveUsers } from '../_shared/serveUsers.ts'
import { closeForgotten } from '../mobile-api/days.ts'

/** Checks in or out whoever sits at a computer, by the server's time and by the rules of the phones. */
serveUsers(async ({ caller, service, body: { way, employee, lat, lng } }) => {
  if (way !== 'in' && way !== 'out') throw new Refusal('bad_request')
  const { data, error } = await caller.rpc('desk_day', { p_employee: typeof employee === 'string' ? employee : null })
  if (error) throw new Refusal(error.code === '42501' ? 'not_allowed' : 'failed', 403)

  const known: PhoneOwner & { device: string | null } = data
  const owner = known.device ? (await closeForgotten(known.device, known)).owner : known
  const check = deskCheck(owner, way, typeof lat === 'number' && typeof lng === 'number' ? { lat, lng } : null)
  if (!check.ok) throw new Refusal(check.error, 409, check.distance_m?.toString())
  const day = { p_employee: owner.employee.id, p_day: check.day }
  if (!(await service.rpc('store_desk_day', day).throwOnError()).data) throw new Refusal('changed', 409)
  return { time: owner.now.slice(11) }
})
