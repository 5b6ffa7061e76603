import { API_ERROR_CODES, type ApiError } from '../../../src/ecommerce/connect/apiErrors.ts'
import { readJson } from '../_shared/readJson.ts'
import { clientFor } from '../_shared/serveUsers.ts'

/** What can be asked, by method and path. */
const ROUTES: Record<string, string> = {
  'GET /ping': 'ping',
  'GET /catalog': 'catalog',
  'POST /orders': 'order',
  'POST /order-status': 'order_status',
}

interface Answer {
  ok: boolean
  error?: ApiError
  retry_after?: number
}

/** What a call brings along, or what is wrong with it. */
interface Body {
  p_body?: unknown
  p_fault?: ApiError
}

const service = clientFor('secret')

Deno.serve(async request => {
  // Nothing here is for the pages of a store, so no browser is allowed in.
  if (request.method === 'OPTIONS') return new Response(null, { status: 204 })
  const path = new URL(request.url).pathname.replace(/^.*\/ecom-api/, '').replace(/\/$/, '')
  const action = ROUTES[`${request.method} ${path}`]
  const key = await hashOf(request.headers.get('x-api-key') ?? '')
  try {
    if (!action) return reply({ ok: false, error: 'bad_request' })
    const { body, fault } = request.method === 'POST' ? await readJson(request) : {}
    return reply(await ask(key, action, { p_body: body, p_fault: fault }))
  } catch (error) {
    const request_id = crypto.randomUUID()
    console.error(request_id, error)
    await service.rpc('store_call_failed', { p_key: key, p_action: action, p_request: request_id })
    return reply({ ok: false, error: 'internal_error', request_id })
  }
})

async function ask(p_key: string, p_action: string, body: Body): Promise<Answer> {
  const { data, error } = await service.rpc('store_call', { p_key, p_action, ...body })
  // JSON can hold characters that no text of the database does.
  if (error?.code.startsWith('22') && !body.p_fault) return ask(p_key, p_action, { p_fault: 'bad_request' })
  if (error) throw error
  return data
}

async function hashOf(key: string): Promise<string> {
  const hash = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(key))
  return Array.from(new Uint8Array(hash), byte => byte.toString(16).padStart(2, '0')).join('')
}

function reply({ retry_after, ...answer }: Answer & { request_id?: string }): Response {
  const status = answer.error ? API_ERROR_CODES[answer.error].http : 200
  return Response.json(answer, { status, headers: retry_after ? { 'retry-after': String(retry_after) } : {} })
}
