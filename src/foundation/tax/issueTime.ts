interface IssuedDocument {
  created_at?: string | null
  date?: string | null
}

/** When a document was issued; one that has only a date counts from noon. */
export const issueTime = ({ created_at, date }: IssuedDocument): Date => new Date(created_at || `${date}T12:00:00`)
