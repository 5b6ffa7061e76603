import { secp256k1 } from '@noble/curves/secp256k1.js'
import { bits, identifier, octets, printable, sequence, set, utf8, value } from './der.ts'

export type Environment = 'sandbox' | 'simulation' | 'production'

/** What the certificate says of a company and its invoices. */
export interface Applicant {
  organization: string
  tradeName: string
  vatNumber: string
  /** 1000 for invoices to companies, 0100 for those to consumers, 1100 for both. */
  invoiceType: string
  address: string
  businessCategory: string
  environment: Environment
}

/** By these the authority's environments know the requests that are meant for them. */
const TEMPLATES: Record<Environment, string> = {
  sandbox: 'TSTZATCA-Code-Signing',
  simulation: 'PREZATCA-Code-Signing',
  production: 'ZATCA-Code-Signing',
}

const field = (type: string, content: Uint8Array): Uint8Array => set(sequence(identifier(type), content))
const extension = (type: string, content: Uint8Array): Uint8Array => sequence(identifier(type), octets(content))

/** A new private key, and the signed request for its certificate as the authority takes it: PEM, in base64 once more. */
export function newCertificateRequest(applicant: Applicant, unit: string): { privateKey: Uint8Array; csr: string } {
  const privateKey = secp256k1.utils.randomSecretKey()

  const subject = sequence(
    field('2.5.4.6', printable('SA')),
    field('2.5.4.10', utf8(applicant.organization)),
    field('2.5.4.11', utf8(applicant.tradeName)),
    field('2.5.4.3', utf8(applicant.tradeName)),
  )
  const unitName = sequence(
    field('2.5.4.4', utf8(`1-NAVO|2-ERPv3|3-${unit}`)),
    field('0.9.2342.19200300.100.1.1', utf8(applicant.vatNumber)),
    field('2.5.4.12', utf8(applicant.invoiceType)),
    field('2.5.4.26', utf8(applicant.address)),
    field('2.5.4.15', utf8(applicant.businessCategory)),
  )
  const extensions = sequence(
    extension('1.3.6.1.4.1.311.20.2', printable(TEMPLATES[applicant.environment])),
    extension('2.5.29.17', sequence(value(0xa4, unitName))),
  )
  const information = sequence(
    value(0x02, Uint8Array.of(0)),
    subject,
    sequence(
      sequence(identifier('1.2.840.10045.2.1'), identifier('1.3.132.0.10')),
      bits(secp256k1.getPublicKey(privateKey, false)),
    ),
    value(0xa0, sequence(identifier('1.2.840.113549.1.9.14'), set(extensions))),
  )
  const signature = secp256k1.sign(information, privateKey, { format: 'der' })
  const request = sequence(information, sequence(identifier('1.2.840.10045.4.3.2')), bits(signature))

  const lines = base64(request).match(/.{1,64}/g) ?? []
  const pem = ['-----BEGIN CERTIFICATE REQUEST-----', ...lines, '-----END CERTIFICATE REQUEST-----', ''].join('\n')
  return { privateKey, csr: btoa(pem) }
}

export const base64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes))
