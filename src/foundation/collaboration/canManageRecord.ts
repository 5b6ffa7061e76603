/** Who wrote something, in whichever columns its table keeps that. */
interface WrittenRecord {
  created_by_id?: string | null
  requested_by_id?: string | null
  sender_id?: string | null
  created_by?: string | null
}

/** Whether somebody may change or delete what was written for the company: its author, known by his id, or an administrator. */
export function canManageRecord(
  user: { id: string; name: string; isAdmin: boolean },
  { created_by_id, requested_by_id, sender_id, created_by }: WrittenRecord,
): boolean {
  if (user.isAdmin) return true
  const author = created_by_id || requested_by_id || sender_id
  if (author) return author === user.id
  // Rows of former days only bear a name.
  const name = created_by?.trim()
  return !!name && name === user.name.trim()
}
