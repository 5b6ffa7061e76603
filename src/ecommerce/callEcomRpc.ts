import type { SupabaseClient } from '@supabase/supabase-js'
import { supabase } from '../foundation/backend/client'
import type { Procedures } from '../foundation/backend/schema'
import { tellFailure } from '../foundation/forms/saveMessages'
import { showToast } from '../foundation/kit/notices/toasts'
import { storedLang } from '../foundation/text/language'
import type { EcomAnswer } from './jsonColumns'
import { ecomRefusal } from './refusals'
import { ECOM_TEXTS } from './texts'

/** Those that answer whether they did what was asked. */
type EcomProcedure = {
  [Name in keyof Procedures]: [Procedures[Name]['Returns']] extends [EcomAnswer] ? Name : never
}[keyof Procedures]

const backend: SupabaseClient = supabase

type AnswerOf<Name extends EcomProcedure> = Extract<Procedures[Name]['Returns'], { ok: true }>

/**
 * Takes a step with a store, an order or a price, and tells how it ended, in the words of `told` where "Done" doesn't say
 * enough. Null when it was refused.
 */
export async function callEcomRpc<Name extends EcomProcedure>(
  procedure: Name,
  args: Procedures[Name]['Args'],
  told: (answer: AnswerOf<Name>) => string = () => ECOM_TEXTS(storedLang(), 'done_ok'),
) {
  const { data, error } = await backend.rpc(procedure, args)
  if (error) {
    tellFailure(error)
    return null
  }
  const answer: AnswerOf<Name> | Extract<EcomAnswer, { ok: false }> = data
  if (!answer.ok) {
    showToast(`⚠️ ${ecomRefusal(storedLang(), answer.error, answer.code)}`)
    return null
  }
  showToast(told(answer), 'success')
  return answer
}
