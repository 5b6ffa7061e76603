/*
 * Reads a whole folder into memory and gives back a function that answers requests from that map.
 * A request passes the method check, the folder redirect and the lookup, and a name that is not a
 * key of the map ends as 404, so no address reaches the disk. The first request for a file
 * prepares it, which for HTML means adding the backend's settings, and keeps the result with its
 * etag and packed forms for later requests.
 */
import { createHash } from 'node:crypto'
import { readdir, readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.mp3': 'audio/mpeg',
}
/**
 * Images such as png and fonts such as woff2 are compressed by their own format, so packing them
 * again would gain next to nothing.
 */
const PACKED = ['.html', '.js', '.css', '.json', '.webmanifest', '.svg', '.txt', '.wasm']

/** How files are packed for the way, by the name that browsers ask for. */
const PACKERS = {
  // Node's default quality is 11, which is far slower than 5, and the first request for a file
  // waits for the packing.
  br: (content: Uint8Array) => promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: promisify(gzip),
}

const redirect = (location: string) => new Response(null, { status: 301, headers: { location } })

/**
 * Here packed holds promises and not bytes, so a request that comes while the file is still being
 * packed waits for the same run.
 */
interface File {
  content: Uint8Array<ArrayBuffer>
  etag: string
  packed: Map<string, Promise<Uint8Array<ArrayBuffer>>>
}

/**
 * Serves the built pages as any host of static files does. Only files that the folder holds at the start can be asked for, whatever an address says, and
 * all of them as long as the service runs: a later build may take their place.
 */
export async function openPages(dir: string, anonKey: string): Promise<(request: Request) => Promise<Response>> {
  const entries = await readdir(dir, { recursive: true, withFileTypes: true })
  const paths = entries.filter(entry => entry.isFile()).map(entry => join(entry.parentPath, entry.name))
  // With dir 'dist', the path 'dist/m/index.html' gets the key '/m/index.html', the form that a
  // URL path has. The cut counts characters, so dir must be spelled as join spells it, without a
  // slash at the end.
  const files = new Map(
    await Promise.all(
      paths.map(async path => [path.slice(dir.length).replaceAll('\\', '/'), await readFile(path)] as const),
    ),
  )
  const served = new Map<string, File>()

  function prepare(name: string): File {
    let content: Uint8Array<ArrayBuffer> = files.get(name)!
    if (name.endsWith('.html')) {
      // The browser evaluates location.origin, so the page looks for its backend where it was
      // loaded from.
      const backend = `<script>window.__NAVO_BACKEND__={url:location.origin,anonKey:${JSON.stringify(anonKey)}}</script>`
      content = new TextEncoder().encode(new TextDecoder().decode(content).replace('<head>', `<head>${backend}`))
    }
    // Hashed after the script is added, so another key gives a page another etag even if its file
    // is the same.
    const etag = `"${createHash('sha256').update(content).digest('base64url').slice(0, 22)}"`
    return { content, etag, packed: new Map() }
  }

  return async request => {
    if (request.method !== 'GET' && request.method !== 'HEAD') return new Response(null, { status: 405 })
    const { pathname, search } = new URL(request.url)
    const name = pathname.endsWith('/') ? `${pathname}index.html` : pathname
    // Comes before the 404, since '/m' itself is no key while '/m/index.html' is. The slash makes
    // relative links in the page resolve inside the folder, and the query is carried along.
    if (files.has(`${name}/index.html`)) return redirect(`${pathname}/${search}`)
    if (!files.has(name)) return new Response('Not found', { status: 404 })

    if (!served.has(name)) served.set(name, prepare(name))
    const { content, etag, packed } = served.get(name)!
    const headers = new Headers({
      etag,
      'content-type': TYPES[extname(name)] ?? 'application/octet-stream',
      // The names of assets change with their content.
      'cache-control': name.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
      'x-content-type-options': 'nosniff',
      vary: 'accept-encoding',
    })
    if (request.headers.get('if-none-match') === etag) return new Response(null, { status: 304, headers })

    const accepted = request.headers.get('accept-encoding') ?? ''
    // The order of this list decides and not that of the header, so 'gzip, br' gives br.
    const packer = PACKED.includes(extname(name)) && (['br', 'gzip'] as const).find(way => accepted.includes(way))
    if (!packer) return new Response(content, { headers })
    if (!packed.has(packer))
      packed.set(
        packer,
        PACKERS[packer](content).then(bytes => new Uint8Array(bytes)),
      )
    headers.set('content-encoding', packer)
    return new Response(await packed.get(packer), { headers })
  }
}
