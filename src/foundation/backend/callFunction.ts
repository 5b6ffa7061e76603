import { supabase } from './client'

/**
 * Calls an edge function. A refusal is the code that it answered with; 'unreachable' when nothing answered, and empty for
 * a failure without a code. Its reason are the words of a third party, where one refused.
 */
export async function callFunction<Answer>(
  name: string,
  body: Record<string, unknown>,
): Promise<
  { answer: Answer; refusal?: undefined; reason?: undefined } | { answer?: undefined; refusal: string; reason?: string }
> {
  try {
    const { data, error } = await supabase.functions.invoke(name, { body })
    if (error?.name === 'FunctionsFetchError') return { refusal: 'unreachable' }
    const told = error ? await bodyOf(error.context) : data
    const code = textIn(told, 'error')
    return error || code ? { refusal: code, reason: textIn(told, 'message') } : { answer: data }
  } catch {
    return { refusal: 'unreachable' }
  }
}

function textIn(told: unknown, name: string): string {
  const text = typeof told === 'object' && Object.entries(told ?? {}).find(([key]) => key === name)?.[1]
  return typeof text === 'string' ? text : ''
}

const bodyOf = async (response: unknown): Promise<unknown> =>
  response instanceof Response ? response.json().catch(() => null) : null
