import type { PhoneOwner } from '../../../src/attendance/phone/phoneDay.ts'
import { clientFor, Refusal } from '../_shared/serveUsers.ts'
import type { BioKey } from './fingerprint.ts'

/** What a phone sends along; nothing of it is taken for what it should be. */
export type Params = Record<string, unknown>
export type Owner = PhoneOwner & { bio: BioKey | null; origin: string | null }

/** What phones can ask for. Everything follows from whose phone it is. */
export type Action = (device: string, owner: Owner, params: Params) => Promise<object>

const service = clientFor('secret')

/** What a procedure gives. A code that it raises is the refusal which the phone hears. */
export async function ask<Answer>(name: string, values: object): Promise<Answer> {
  const { data, error } = await service.rpc(name, values)
  if (error?.code === 'P0001') throw new Refusal(error.message)
  if (error) throw error
  return data as Answer
}

/** The action that a procedure is, which knows the phone's owner by itself. */
export const procedure =
  (name: string): Action =>
  (device, _, params) =>
    ask(name, { p_device: device, p: params })
