import { handPhoneTo } from '../belongings'
import { postAsPhone } from '../callMobileApi'
import { makeDeviceKey } from '../deviceKey'
import { keepActivatingKey, readActivatingKey, saveIdentity } from '../identityStore'

type Redeemed =
  { ok: true; device_id: string; employee: string; employee_name: string } | { ok?: false; error?: string } | null

/** Makes this the phone of the employee to whom the code was given. */
export async function redeemActivationCode(
  employeeCode: string,
  code: string,
): Promise<{ ok: true; isAnothers: boolean } | { ok: false; error: string }> {
  try {
    // Kept before it is sent: when the answer is lost, the same key gets the same binding at the next try.
    const key = (await readActivatingKey()) ?? (await makeDeviceKey())
    await keepActivatingKey(key)
    const answer = (await postAsPhone('/rest/v1/rpc/device_redeem_code', {
      p_employee_code: employeeCode.trim(),
      p_code: code.replace(/\s/g, ''),
      p_device_key: key.publicKeyB64,
      p_label: navigator.userAgent.slice(0, 100),
      p_info: { platform: navigator.platform ?? '', lang: navigator.language ?? '', app: 'pwa-1' },
    })) as Redeemed
    // A service that is down says nothing of the code.
    if (!(answer instanceof Object) || 'message' in answer) return { ok: false, error: 'server' }
    if (!answer.ok) return { ok: false, error: answer.error ?? 'invalid_code' }
    const isAnothers = await handPhoneTo(answer.employee)
    await saveIdentity({ deviceId: answer.device_id, name: answer.employee_name, privateKey: key.privateKey })
    return { ok: true, isAnothers }
  } catch {
    return { ok: false, error: 'not_stored' }
  }
}
