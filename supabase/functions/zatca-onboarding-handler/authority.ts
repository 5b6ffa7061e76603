import { Refusal } from '../_shared/serveUsers.ts'
import type { Environment } from './certificateRequest.ts'

const ADDRESSES: Record<Environment, string> = {
  sandbox: 'ZATCA_SANDBOX_URL',
  simulation: 'ZATCA_SIMULATION_URL',
  production: 'ZATCA_PRODUCTION_URL',
}

/** What a company's invoices are signed in with. */
export interface Credential {
  requestID: string
  binarySecurityToken: string
  secret: string
}

/** Has the tax authority certify a request, once for each code that the company got from its portal. */
export async function askForCredential(environment: Environment, csr: string, otp: string): Promise<Credential> {
  const address = Deno.env.get(ADDRESSES[environment])
  if (!address) throw new Refusal('authority_not_configured', 503, ADDRESSES[environment])
  const { ok, told } = await send(`${address.replace(/\/+$/, '')}/compliance`, csr, otp)
  if (!ok) throw new Refusal('authority_refused', 422, reasonIn(told).replaceAll(otp, '******'))
  const { requestID, binarySecurityToken, secret } = told
  if (typeof binarySecurityToken !== 'string' || !binarySecurityToken || typeof secret !== 'string' || !secret) {
    throw new Refusal('authority_unclear', 502)
  }
  return { requestID: String(requestID), binarySecurityToken, secret }
}

/** Failures are told by a code alone: what a failed call holds must reach no log. */
async function send(
  address: string,
  csr: string,
  otp: string,
): Promise<{ ok: boolean; told: Record<string, unknown> }> {
  const answer = await fetch(address, {
    method: 'POST',
    headers: { OTP: otp, 'Accept-Version': 'V2', accept: 'application/json', 'content-type': 'application/json' },
    body: JSON.stringify({ csr }),
    redirect: 'error',
    signal: AbortSignal.timeout(Number(Deno.env.get('ZATCA_TIME_LIMIT_MS')) || 30_000),
  }).catch(() => null)
  if (!answer || answer.status >= 500) throw new Refusal('authority_unreachable', 502)
  const told: unknown = await answer.json().catch(() => null)
  return { ok: answer.ok, told: told instanceof Object ? { ...told } : {} }
}

/** What a refusal says for people: a message, or those of its errors. */
function reasonIn({ message, errors }: Record<string, unknown>): string {
  const reasons = [message, ...(Array.isArray(errors) ? errors : [])].map(reason =>
    reason instanceof Object && 'message' in reason ? reason.message : reason,
  )
  return reasons
    .filter(reason => typeof reason === 'string')
    .join(' · ')
    .slice(0, 300)
}
