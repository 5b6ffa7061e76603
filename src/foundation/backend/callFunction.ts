import { supabase } from './client'

/**
 * Calls an edge function. A refusal is the code that it answered with; 'unreachable' when nothing answered, and empty for
 * a failure without a code.
 */
export async function callFunction<Answer>(
  name: string,
  body: Record<string, unknown>,
): Promise<{ answer: Answer; refusal?: undefined } | { answer?: undefined; refusal: string }> {
  try {
    const { data, error } = await supabase.functions.invoke(name, { body })
    if (error?.name === 'FunctionsFetchError') return { refusal: 'unreachable' }
    const told = error ? await bodyOf(error.context) : data
    const code = told && typeof told === 'object' && 'error' in told && typeof told.error === 'string' ? told.error : ''
    return error || code ? { refusal: code } : { answer: data }
  } catch {
    return { refusal: 'unreachable' }
  }
}

const bodyOf = async (response: unknown): Promise<unknown> =>
  response instanceof Response ? response.json().catch(() => null) : null
