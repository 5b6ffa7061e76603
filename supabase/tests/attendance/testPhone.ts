import type { SupabaseClient } from '@supabase/supabase-js'
import type { TestBackend } from '../../../backend/testing'
import { type DeviceIdentity, makeDeviceKey, signedCall } from '../../../src/mobile/deviceKey'

/** Sends a call as a phone does, whatever is in it. */
export async function sendCall(backend: TestBackend, call: unknown) {
  // Browsers say which page calls.
  const headers = { apikey: backend.anonKey, 'Content-Type': 'application/json', origin: 'https://app.test' }
  const body = JSON.stringify(call)
  return (await fetch(`${backend.url}/functions/v1/mobile-api`, { method: 'POST', headers, body })).json()
}

export interface TestPhone {
  employee: string
  identity: DeviceIdentity
  call: (action: string, params?: object) => ReturnType<typeof sendCall>
}

/** A new employee of a company, with his phone. */
export async function hirePhone(
  backend: TestBackend,
  company: SupabaseClient,
  { name, ...values }: { name: string; [column: string]: unknown },
): Promise<TestPhone> {
  const employee_code = crypto.randomUUID().slice(0, 8)
  const hired = company.from('employees').insert({ name, employee_code, ...values })
  const { id } = (await hired.select('id').single().throwOnError()).data
  const issued = await company.rpc('device_hr_generate_code', { p_employee_id: id }).throwOnError()
  const { privateKey, publicKeyB64 } = await makeDeviceKey()
  const redeemed = await backend.client().rpc('device_redeem_code', {
    ...{ p_employee_code: employee_code, p_code: issued.data.code, p_device_key: publicKeyB64 },
  })
  const identity = { deviceId: redeemed.data.device_id, name, privateKey }
  return {
    ...{ employee: id, identity },
    call: async (action, params) => sendCall(backend, await signedCall(identity, action, params)),
  }
}
