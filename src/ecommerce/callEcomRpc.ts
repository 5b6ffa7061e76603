import type { SupabaseClient } from '@supabase/supabase-js'
import { supabase } from '../foundation/backend/client'
import { untilAnswered } from '../foundation/backend/lostAnswers'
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

type Refusal = Extract<EcomAnswer, { ok: false }>

/**
 * Takes a step with a store, an order or a price, and tells how it ended, in the words of `told` where "Done" doesn't say
 * enough. Null when it was refused, unless `ask` makes a question of the refusal.
 */
export async function callEcomRpc<Name extends EcomProcedure, Question = never>(
  procedure: Name,
  args: Procedures[Name]['Args'],
  told: (answer: AnswerOf<Name>) => string = () => ECOM_TEXTS(storedLang(), 'done_ok'),
  ask?: (refusal: Refusal) => Question | null,
) {
  const { data, error } = await untilAnswered(() => backend.rpc(procedure, args))
  if (error) {
    tellFailure(error)
    return null
  }
  const answer: AnswerOf<Name> | Refusal = data
  if (!answer.ok) {
    const question = ask?.(answer)
    if (question) return question
    showToast(`⚠️ ${ecomRefusal(storedLang(), answer.error, answer.code)}`)
    return null
  }
  showToast(told(answer), 'success')
  return answer
}
