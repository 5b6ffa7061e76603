import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { corsHeaders } from '@supabase/supabase-js/cors'
import { readJson } from './readJson.ts'

/** Refuses a call with a code that the pages know, and with words that a third party gave for it. */
export class Refusal extends Error {
  constructor(
    readonly code: string,
    readonly status = 400,
    readonly reason?: string,
  ) {
    super(code)
  }
}

export interface Call {
  userId: string
  /** Works with the caller's own rights: for all that the database can decide itself. */
  caller: SupabaseClient
  /** May do everything: for what no user can. */
  service: SupabaseClient
  /** What of the address stands behind the function's name. */
  path: string
  body: Record<string, unknown>
}

/**
 * Answers the calls of signed-in users with what it is given, or with the code of a refusal as `error`. `codes` are what
 * its pages call the refusals that all functions share.
 */
export function serveUsers(answer: (call: Call) => Promise<object>, codes: Record<string, string> = {}): void {
  Deno.serve(async request => {
    if (request.method === 'OPTIONS') return new Response(null, { headers: corsHeaders })
    try {
      return Response.json(await answer(await readCall(request)), { headers: corsHeaders })
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error)
      const { code, status, reason } = error instanceof Refusal ? error : new Refusal('failed', 500)
      return Response.json({ error: codes[code] ?? code, message: reason }, { status, headers: corsHeaders })
    }
  })
}

async function readCall(request: Request): Promise<Call> {
  const authorization = request.headers.get('authorization') ?? ''
  const service = clientFor('secret')
  const { data } = await service.auth.getUser(authorization.replace(/^Bearer /i, ''))
  if (!data.user) throw new Refusal('unauthorized', 401)

  const { body, fault } = await readJson(request)
  if (!(body instanceof Object)) throw new Refusal('bad_request', fault === 'payload_too_large' ? 413 : 400)
  const caller = clientFor('publishable', { authorization })
  const path = new URL(request.url).pathname.split('/').slice(2).join('/')
  return { userId: data.user.id, caller, service, path, body: { ...body } }
}

/** Where the service tells its functions the keys of each kind, and the one that older projects have instead. */
const KEYS = {
  publishable: ['SUPABASE_PUBLISHABLE_KEYS', 'SUPABASE_ANON_KEY'],
  secret: ['SUPABASE_SECRET_KEYS', 'SUPABASE_SERVICE_ROLE_KEY'],
}

function keyOf(kind: keyof typeof KEYS): string {
  const [byName, older] = KEYS[kind].map(name => Deno.env.get(name))
  return (byName && JSON.parse(byName).default) || older || ''
}

/** A client with everybody's rights, or those of whoever the headers name; by the secret key it may do everything. */
export const clientFor = (kind: keyof typeof KEYS, headers?: Record<string, string>): SupabaseClient =>
  createClient(Deno.env.get('SUPABASE_URL') ?? '', keyOf(kind), {
    global: { headers },
    auth: { persistSession: false, autoRefreshToken: false },
  })
