import { supabase } from '../foundation/backend/client'
import type { Procedures } from '../foundation/backend/schema'
import { tellFailure } from '../foundation/forms/saveMessages'
import type { DeviceAnswer } from './jsonColumns'

type DeviceProcedure = {
  [Name in keyof Procedures]: Procedures[Name]['Returns'] extends DeviceAnswer ? Name : never
}[keyof Procedures] &
  `device_${string}`

type Granted<Name extends DeviceProcedure> = Extract<Procedures[Name]['Returns'], { ok: true }>

/** What a procedure of the phones gives, or null once the user was told why it refused. */
export async function askDevices<Name extends DeviceProcedure>(
  name: Name,
  args: Procedures[Name]['Args'],
): Promise<Granted<Name> | null> {
  const { data, error } = await supabase.rpc(name, args)
  const answer = data as DeviceAnswer | null
  if (answer?.ok) return answer as Granted<Name>
  tellFailure(error ?? new Error(answer?.error))
  return null
}
