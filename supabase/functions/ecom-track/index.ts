import { readJson } from '../_shared/readJson.ts'
import { clientFor } from '../_shared/serveUsers.ts'
import { PAGE_SCRIPT } from './pageScript.ts'

const LONGEST_EVENT = 4_000

const service = clientFor('secret')

Deno.serve(async request => {
  if (request.method === 'OPTIONS') return new Response(null, { status: 204 })
  const path = new URL(request.url).pathname
  if (path.endsWith('/t.js')) {
    const headers = { 'Content-Type': 'text/javascript; charset=utf-8', 'Cache-Control': 'public, max-age=3600' }
    return new Response(PAGE_SCRIPT, { headers })
  }
  if (request.method !== 'POST' || !path.endsWith('/event')) return new Response(null, { status: 404 })
  const taken = await store(request).catch((error: unknown) => {
    console.error(error)
    return false
  })
  return new Response(null, { status: taken ? 204 : 403 })
})

/** Stores what a page tells. Only a browser says truly which page that is, which is as much as such figures need. */
async function store(request: Request): Promise<boolean> {
  const origin = URL.parse(request.headers.get('origin') ?? '')
  const { body } = await readJson(request, LONGEST_EVENT)
  const event: Record<string, unknown> = body instanceof Object ? { ...body } : {}
  if (!origin || typeof event.token !== 'string') return false
  const { data, error } = await service.rpc('store_visit', {
    p_token: event.token,
    p_host: origin.hostname,
    p_event: event,
    p_country: request.headers.get('cf-ipcountry'),
  })
  if (error) throw error
  return data
}
