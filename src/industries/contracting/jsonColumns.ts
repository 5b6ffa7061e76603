import type { editionOf } from '../../foundation/backend/edition'
import type { Figure } from '../../foundation/backend/jsonColumns'
import type { BoqItem, ProgressCertificate } from '../../foundation/backend/schema'

/** What a certificate claims of an item, as the contract was when it was saved. */
export interface CertificateLine {
  boq_id: string
  code: string
  description: string
  unit: string | null
  unit_price: number
  this_qty: number
}

/** A certificate as its form sends it. One that is edited brings its number along. */
export interface EnteredCertificate extends ReturnType<typeof editionOf> {
  id: string
  no?: number
  project_id: string
  cert_date: string | null
  retention_pct: Figure
  advance_recovery: Figure
  notes: string
  lines: Pick<CertificateLine, 'boq_id' | 'this_qty'>[]
}

/** What the contract of a project comes to. */
export interface ContractSums {
  contract: number
  /** How many certificates count, and the work that they certify. */
  certificates: number
  certified: number
  retentionHeld: number
  receivable: number
  collected: number
}

export interface ProjectContract extends ContractSums {
  id: string
  code: string
  name: string
}

/** A certificate that counts. */
export interface CountedCertificate {
  id: string
  project_id: string
  /** The code of its project; null once that was cancelled. */
  project: string | null
  no: number
  cert_date: string
  status: 'approved' | 'paid'
  net: number
}

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'con_certificates.lines': CertificateLine[]
    'save_certificate.p_certificate': EnteredCertificate
    project_contract: { items: BoqItem[]; certificates: ProgressCertificate[] }
    contracts_board: { empty: boolean; projects: ProjectContract[]; certificates: CountedCertificate[] }
  }
}
