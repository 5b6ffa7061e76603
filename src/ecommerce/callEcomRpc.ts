import type { SupabaseClient } from '@supabase/supabase-js'
import { supabase } from '../foundation/backend/client'
import type { Procedures } from '../foundation/backend/schema'
import { tellFailure } from '../foundation/forms/saveMessages'
import { showToast } from '../foundation/kit/toasts'
import { storedLang } from '../foundation/text/language'
import type { EcomAnswer } from './jsonColumns'
import { ecomRefusal } from './refusals'
import { ECOM_TEXTS } from './texts'

/** Those that answer whether they did what was asked. */
type EcomProcedure = {
  [Name in keyof Procedures]: [Procedures[Name]['Returns']] extends [EcomAnswer] ? Name : never
}[keyof Procedures]

const backend: SupabaseClient = supabase

/** Takes a step with a store or an order, and tells how it ended. Null when it was refused. */
export async function callEcomRpc<Name extends EcomProcedure>(procedure: Name, args: Procedures[Name]['Args']) {
  type Answer = Extract<Procedures[Name]['Returns'], { ok: true }>
  const { data, error } = await backend.rpc(procedure, args)
  if (error) {
    tellFailure(error)
    return null
  }
  const answer: Answer | Extract<EcomAnswer, { ok: false }> = data
  if (!answer.ok) {
    showToast(`⚠️ ${ecomRefusal(storedLang(), answer.error, answer.code)}`)
    return null
  }
  showToast(ECOM_TEXTS(storedLang(), 'done_ok'), 'success')
  return answer
}
