interface IssuedDocument {
  issued_at?: string | null
  created_at?: string | null
  date?: string | null
}

/**
 * When a document was issued, also where it was stored later, as what a till sells without a network. One that has only a
 * date counts from noon.
 */
export const issueTime = ({ issued_at, created_at, date }: IssuedDocument): Date =>
  new Date(issued_at || created_at || `${date}T12:00:00`)
