/*
 * Answers two calls of the onboarding. The first makes a key and a signed request and stores them
 * with the key sealed; the second sends the stored request with a one-time code to the authority
 * and seals the credential that comes back. What they share lies in the database, so a request
 * must be stored before it can be activated. A random id ties key, request and credential
 * together, and a credential whose request was replaced meanwhile is refused.
 */
import { serveOperator } from '../_shared/serveOperator.ts'
import { type Call, Refusal } from '../_shared/serveUsers.ts'
import { askForCredential } from './authority.ts'
import { type Applicant, base64, type Environment, newCertificateRequest } from './certificateRequest.ts'
import { openVault } from './vault.ts'

/** Takes companies through the authority's onboarding for electronic invoices. Keys and credentials never leave it. */
serveOperator(call => {
  if (call.path === 'generate-csr') return generate(call)
  if (call.path === 'activate-compliance') return activate(call)
  throw new Refusal('not_found', 404)
})

/** Makes a new key with its request. They take the place of the company's last ones, and of its credential. */
async function generate({ service, body }: Call): Promise<{ csr_base64: string }> {
  const applicant = readApplicant(body)
  // Opened before the key is made, so that a missing secret ends the call before anything is
  // stored.
  const seal = await openVault()
  // New for every key. It is part of the place that the key is sealed for, and activate hands it
  // back with the credential.
  const request = crypto.randomUUID()
  const { privateKey, csr } = newCertificateRequest(applicant, request)
  const { data: refusal } = await service
    .rpc('zatca_store_request', {
      p_company: body.tenant_id,
      p_request: request,
      p_private_key: await seal(base64(privateKey), `${request} key`),
      p_csr: csr,
      p_vat_number: applicant.vatNumber,
      p_address: applicant.address,
      p_category: applicant.businessCategory,
      p_invoice_type: applicant.invoiceType,
      p_environment: applicant.environment,
      p_seen_status: typeof body.seen_status === 'string' ? body.seen_status : null,
    })
    .throwOnError()
  // The procedure answers with a reason when it declines, and with nothing when it has stored the
  // request.
  if (refusal) throw new Refusal(refusal, 409)
  return { csr_base64: csr }
}

const ENVIRONMENTS: Environment[] = ['sandbox', 'simulation', 'production']

function readApplicant(body: Call['body']): Applicant {
  // Lengths are counted after trimming, and a text of blanks counts as missing.
  const read = (key: string, longest = 64): string => {
    const given = body[key]
    if (typeof given !== 'string' || !given.trim()) throw new Refusal('missing_fields')
    if (given.trim().length > longest) throw new Refusal('too_long_for_certificate')
    return given.trim()
  }
  // Checked here but not returned, since it is no part of the certificate.
  read('tenant_id')
  // Narrows an unknown value to a known environment; anything else becomes undefined and is
  // refused below.
  const environment = ENVIRONMENTS.find(known => known === body.environment)
  const applicant = {
    organization: read('organization_id'),
    tradeName: read('common_name'),
    vatNumber: read('vat_number'),
    invoiceType: read('invoice_type'),
    address: read('registered_address', 256),
    businessCategory: read('business_category', 128),
  }
  if (!environment || !/^(1100|1000|0100)$/.test(applicant.invoiceType)) throw new Refusal('missing_fields')
  if (!/^\d{15}$/.test(applicant.vatNumber)) throw new Refusal('invalid_vat_number')
  return { ...applicant, environment }
}

/** Has the authority certify the company's request. The answer counts only as long as no newer one was made. */
async function activate({ service, body }: Call): Promise<object> {
  const { tenant_id, otp } = body
  if (typeof tenant_id !== 'string' || typeof otp !== 'string' || !/^\d{6}$/.test(otp.trim())) {
    throw new Refusal('missing_fields')
  }
  const { data: company } = await service.rpc('zatca_request_of', { p_company: tenant_id }).throwOnError()
  if (!company) throw new Refusal('tenant_not_found', 404)
  if (!company.request) throw new Refusal('no_csr_on_file', 409)

  // Opened before the authority is asked: a code serves for one request, and a credential that
  // couldn't be sealed would be lost with it.
  const seal = await openVault()
  const credential = await askForCredential(company.environment, company.csr, otp.trim())
  const { data: counts } = await service
    .rpc('zatca_store_credential', {
      p_company: tenant_id,
      p_request: company.request,
      p_credential: await seal(JSON.stringify(credential), `${company.request} credential`),
    })
    .throwOnError()
  // A generate call during the wait for the authority gives the company another request id, and
  // this answer then belongs to a key that was replaced.
  if (!counts) throw new Refusal('request_replaced', 409)
  return {}
}
