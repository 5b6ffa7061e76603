import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { ProgressCertificate } from '../../foundation/backend/schema'
import { createTableSource } from '../../foundation/backend/tableSource'
import { tellFailure } from '../../foundation/forms/saveMessages'
import type { EnteredCertificate } from './jsonColumns'

/** Writes items. They are read with the contract that they belong to. */
export const {
  insertRow: addItem,
  updateRow: changeItem,
  deleteRow: deleteItem,
} = createTableSource('con_boq_items').actions

/** Stores a draft. Null when it wasn't saved, which the user was told. */
export async function saveCertificate(certificate: EnteredCertificate): Promise<ProgressCertificate | null> {
  const { data, error } = await untilAnswered(() => supabase.rpc('save_certificate', { p_certificate: certificate }))
  if (error) tellFailure(error)
  return data
}

export async function moveCertificate(id: string, status: ProgressCertificate['status']): Promise<void> {
  const { error } = await untilAnswered(() => supabase.rpc('move_certificate', { p_id: id, p_status: status }))
  if (error) tellFailure(error)
}

export async function deleteCertificate(id: string): Promise<boolean> {
  const { error } = await untilAnswered(() => supabase.rpc('delete_certificate', { p_id: id }))
  if (error) tellFailure(error)
  return !error
}
