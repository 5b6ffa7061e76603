import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { constants, gzip } from 'node:zlib'
import { handleAuth } from './auth'
import { openCatalogue } from './catalogue'
import type { Caller, PGlite } from './database'
import { handleFunctions } from './functions'
import { inTurns } from './inTurns'
import { openPages } from './pages'
import { handleRest } from './rest'
import { handleStorage } from './storage'
import { keysOf, readTokenOrKey } from './tokens'

export interface BackendOptions {
  db: PGlite
  /** Where mails and stored files are kept. */
  dataDir: string
  /** Signs all tokens. Whoever knows it can be anybody. */
  secret: string
  /** Any free port when none is given. */
  port?: number
  /** The built pages, when this process serves them too. */
  pagesDir?: string
  functionsDir?: string
  confirmEmail?: boolean
  log?(line: string): void
}

export interface Backend {
  url: string
  anonKey: string
  serviceKey: string
  /** Stops listening and gives running requests a second. The database stays open. */
  close(): Promise<void>
}

type Handler = (request: Request, path: string) => Promise<Response>

/** Answers on this machine what the hosted service answers to its official client. */
export async function createBackend(options: BackendOptions): Promise<Backend> {
  const { dataDir, secret, pagesDir, confirmEmail = false, log = () => {} } = options
  const db = inTurns(options.db)
  const { anonKey, serviceKey } = keysOf(secret)
  const pages = pagesDir ? await openPages(pagesDir, anonKey) : null
  const rest = { db, catalogue: await openCatalogue(db) }

  let handle: Handler
  const limitOf = (path: string, headers: Headers) =>
    /^\/(rest|auth)\//.test(path) && (callerOf(headers, secret)?.role ?? 'anon') === 'anon'
      ? STRANGER_LIMIT
      : BODY_LIMIT
  const server = createServer((incoming, outgoing) => {
    answer(incoming, outgoing, { handle, limitOf, log }).catch(() => outgoing.destroy())
  })
  // A long statement stops this process: requests that came meanwhile would find their connection timed out.
  server.keepAliveTimeout = 0
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(options.port ?? 0, '127.0.0.1', resolve)
  })
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  const auth = { db, dataDir, url, jwtSecret: secret, confirmEmail, log }
  const storage = { db, dataDir, jwtSecret: secret }
  const functionsDir = options.functionsDir ?? join(import.meta.dirname, '..', 'supabase', 'functions')
  const functions = { functionsDir, url, jwtSecret: secret, anonKey, serviceKey, log }

  handle = async (request, path) => {
    if (path.startsWith('/functions/v1/')) return handleFunctions(request, functions)
    if (path.startsWith('/auth/v1/')) return handleAuth(request, auth)
    if (path.startsWith('/rest/v1/') || path.startsWith('/storage/v1/')) {
      if (path.startsWith('/rest/') && ![anonKey, serviceKey].includes(request.headers.get('apikey') ?? '')) {
        return refusal(401, 'no_key', 'No API key found in request')
      }
      const caller = callerOf(request.headers, secret)
      if (!caller) return refusal(401, 'PGRST301', 'JWT expired or not valid')
      return path.startsWith('/rest/') ? handleRest(request, rest, caller) : handleStorage(request, storage, caller)
    }
    return pages ? pages(request) : refusal(404, 'not_found', 'Not found')
  }
  return {
    url,
    anonKey,
    serviceKey,
    close: () =>
      new Promise(resolve => {
        // Browsers keep connections open that they may never use.
        const hurry = setTimeout(() => server.closeAllConnections(), 1000)
        server.close(() => {
          clearTimeout(hurry)
          resolve()
        })
      }),
  }
}

const ROLES: Caller['role'][] = ['anon', 'authenticated', 'service_role']

/** Who asks, by the signed-in user's token or the key. Null when it isn't (or is no longer) good. */
function callerOf(headers: Headers, secret: string): Caller | null {
  const bearer = /^Bearer (.+)$/i.exec(headers.get('authorization') ?? '')?.[1]
  const token = bearer ?? headers.get('apikey')
  if (!token) return { role: 'anon', claims: {} }
  const claims = readTokenOrKey(secret, token)
  const role = ROLES.find(known => known === claims?.role)
  return claims && role ? { role, claims, headers: Object.fromEntries(headers) } : null
}

// The road between Node's requests and the web's ---------------------------------------------------------------------

const BODY_LIMIT = 52 * 1024 * 1024
/** Without a session people sign up, and terminals send what was pressed: the database reads more of them for seconds. */
const STRANGER_LIMIT = 1024 * 1024

interface Road {
  handle: Handler
  /** How many bytes may come. */
  limitOf(path: string, headers: Headers): number
  log(line: string): void
}

async function answer(incoming: IncomingMessage, outgoing: ServerResponse, { handle, limitOf, log }: Road) {
  let response: Response
  try {
    const request = await readRequest(incoming, limitOf)
    response = request instanceof Response ? request : await handle(request, new URL(request.url).pathname)
  } catch (error) {
    // Who hung up gets no answer, and nothing of what was sent has reached the database.
    if (incoming.destroyed && !incoming.complete) return
    log(`${incoming.method} ${incoming.url?.split('?')[0]}: ${error instanceof Error ? error.stack : error}`)
    response = refusal(500, 'internal', 'Something went wrong in the local backend')
  }
  const { content, headers } = await packed(response, incoming.headers['accept-encoding'] ?? '')
  outgoing.writeHead(response.status, headers)
  outgoing.end(incoming.method === 'HEAD' ? undefined : content)
}

/** What fits into one packet arrives no sooner when it is smaller. */
const PACKET = 1400

/** Rows shrink to a tenth, which a slow line needs more than the processor a millisecond. */
async function packed(response: Response, accepted: string) {
  const headers = Object.fromEntries(response.headers)
  const content = response.body && Buffer.from(await response.arrayBuffer())
  const isText = /^application\/json\b/.test(headers['content-type'] ?? '') && !headers['content-encoding']
  if (!content || content.length <= PACKET || !isText || !/\bgzip\b/.test(accepted)) return { content, headers }
  return {
    content: await promisify(gzip)(content, { level: constants.Z_BEST_SPEED }),
    headers: { ...headers, 'content-encoding': 'gzip', vary: 'accept-encoding' },
  }
}

/**
 * A request is read whole before anything is done, so that one that is cut off changes nothing. Also one that is too
 * large: whoever still sends doesn't hear an answer.
 */
async function readRequest(incoming: IncomingMessage, limitOf: Road['limitOf']): Promise<Request | Response> {
  const address = `http://${incoming.headers.host ?? 'localhost'}${incoming.url}`
  const headers = new Headers(
    Object.entries(incoming.headersDistinct).flatMap(([name, values]) =>
      (values ?? []).map((value): [string, string] => [name, value]),
    ),
  )
  const limit = limitOf(URL.canParse(address) ? new URL(address).pathname : '', headers)
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of incoming) {
    size += chunk.length
    if (size <= limit) chunks.push(chunk)
  }
  if (size > limit) return refusal(413, 'too_large', 'The request is too large')
  if (!URL.canParse(address)) return refusal(400, 'bad_request', 'The address cannot be read')
  try {
    return new Request(address, { method: incoming.method, headers, body: size ? Buffer.concat(chunks) : undefined })
  } catch {
    return refusal(400, 'bad_request', 'The request cannot be read')
  }
}

function refusal(status: number, code: string, message: string): Response {
  return Response.json({ code, message, details: null, hint: null }, { status })
}
