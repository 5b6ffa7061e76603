import { existsSync } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { parseEnv } from 'node:util'
import { compileFunction } from 'node:vm'
import { build } from 'esbuild'
import { WebSocket } from 'ws'
import { readToken } from './tokens'

/** What edge functions need of the backend. */
export interface FunctionsContext {
  /** The folder that holds a folder for each function. */
  functionsDir: string
  url: string
  jwtSecret: string
  anonKey: string
  serviceKey: string
  log(line: string): void
}

type Handler = Parameters<typeof Deno.serve>[0]

interface LoadedFunction {
  handler: Handler
  files: string[]
  changedAt: number
}

const loaded = new WeakMap<FunctionsContext, Map<string, Promise<LoadedFunction>>>()

/** Answers a call of an edge function, sub-paths included, by the same file that the hosted service runs. */
export async function handleFunctions(request: Request, context: FunctionsContext): Promise<Response> {
  const url = new URL(request.url)
  const [, name, path = ''] = /^\/functions\/v1\/([\w-]+)(\/.*)?$/.exec(url.pathname) ?? []
  if (!name || !existsSync(join(context.functionsDir, name, 'index.ts'))) {
    return Response.json({ code: 'NOT_FOUND', message: 'Requested function was not found' }, { status: 404 })
  }
  if (request.method !== 'OPTIONS' && (await needsToken(context, name)) && !hasToken(request, context)) {
    return Response.json({ code: 401, message: 'Invalid JWT' }, { status: 401 })
  }
  url.pathname = `/${name}${path}`
  try {
    const { handler } = await currentFunction(context, name)
    return await handler(new Request(url, request))
  } catch (error) {
    context.log(`Edge function ${name}: ${error instanceof Error ? error.stack : error}`)
    return Response.json({ code: 'WORKER_ERROR', message: 'Function exited due to an error' }, { status: 500 })
  }
}

/** Functions that know their callers by other means switch the check off in the service's own settings file. */
async function needsToken({ functionsDir }: FunctionsContext, name: string): Promise<boolean> {
  const settings = await readFile(join(functionsDir, '..', 'config.toml'), 'utf8').catch(() => '')
  return !new RegExp(`^\\[functions\\.${name}\\][^[]*^verify_jwt = false`, 'm').test(settings)
}

function hasToken(request: Request, { jwtSecret }: FunctionsContext): boolean {
  const token = /^Bearer (.+)$/i.exec(request.headers.get('authorization') ?? '')?.[1]
  return !!token && !!readToken(jwtSecret, token)
}

/** The function as its files are now. */
async function currentFunction(context: FunctionsContext, name: string): Promise<LoadedFunction> {
  const functions = loaded.get(context) ?? new Map<string, Promise<LoadedFunction>>()
  loaded.set(context, functions)
  const last = functions.get(name)
  if (last && (await isCurrent(last))) return last
  // Of several calls that come meanwhile only the first builds it.
  if (functions.get(name) === last) functions.set(name, load(context, name))
  return functions.get(name)!
}

async function isCurrent(last: Promise<LoadedFunction>): Promise<boolean> {
  const { files, changedAt } = await last.catch(() => ({ files: [], changedAt: 0 }))
  return files.length > 0 && changedAt === (await newestChange(files))
}

async function newestChange(files: string[]): Promise<number> {
  const times = await Promise.all(
    files.map(file =>
      stat(file).then(
        stats => stats.mtimeMs,
        () => 0,
      ),
    ),
  )
  return Math.max(...times)
}

async function load(context: FunctionsContext, name: string): Promise<LoadedFunction> {
  const bundle = await build({
    entryPoints: [join(context.functionsDir, name, 'index.ts')],
    absWorkingDir: PROJECT,
    // Packages go by their bare names, which the hosted service finds through the function's deno.json.
    nodePaths: [join(PROJECT, 'node_modules')],
    bundle: true,
    write: false,
    metafile: true,
    platform: 'node',
    format: 'cjs',
    target: 'node20',
    logLevel: 'silent',
  })
  const settings = join(context.functionsDir, '.env')
  const sources = Object.keys(bundle.metafile.inputs).filter(file => !file.includes('node_modules'))
  const files = [settings, ...sources.map(file => join(PROJECT, file))]
  const changedAt = await newestChange(files)

  const secrets = parseEnv(await readFile(settings, 'utf8').catch(() => ''))
  const environment: Record<string, string | undefined> = {
    ...secrets,
    SUPABASE_URL: context.url,
    SUPABASE_PUBLISHABLE_KEYS: JSON.stringify({ default: context.anonKey }),
    SUPABASE_SECRET_KEYS: JSON.stringify({ default: context.serviceKey }),
  }
  let handler: Handler | undefined
  const runtime: typeof Deno = {
    env: { get: key => environment[key] },
    serve: given => {
      handler = given
    },
  }
  // The runtime is an argument of the bundle, so that the functions and the backend don't see each other's.
  const run = compileFunction(bundle.outputFiles[0].text, ['Deno', 'WebSocket', 'require'], { filename: name })
  run(runtime, WebSocket, createRequire(import.meta.url))
  if (!handler) throw new Error('The function calls Deno.serve nowhere')
  return { handler, files, changedAt }
}

const PROJECT = join(import.meta.dirname, '..')
