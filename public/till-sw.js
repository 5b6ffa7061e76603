// Opens the offline till without a network: keeps its page and what that loads, and never a call of the backend.

const PAGE = '/till'
const CACHES = 'navo-till-'
const CACHE = CACHES + new URL(self.location.href).searchParams.get('v')
const PAGE_WAIT_MS = 4000

async function keepTill() {
  const files = await fetch('/till-files.json', { cache: 'no-store' })
  const cache = await caches.open(CACHE)
  await cache.addAll([PAGE, ...(await files.json())])
}

async function forgetOlderTills() {
  const names = await caches.keys()
  await Promise.all(names.filter(name => name.startsWith(CACHES) && name !== CACHE).map(name => caches.delete(name)))
}

/** The newest page when the network answers in time, else the kept one. */
async function openPage() {
  const fresh = await fetch(PAGE, { signal: AbortSignal.timeout(PAGE_WAIT_MS) }).catch(() => null)
  if (fresh?.ok) return fresh
  return (await caches.match(PAGE)) ?? fresh ?? Response.error()
}

self.addEventListener('install', event => event.waitUntil(keepTill()))
self.addEventListener('activate', event => event.waitUntil(forgetOlderTills()))
self.addEventListener('fetch', event => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  if (request.method !== 'GET' || origin !== self.location.origin) return
  if (request.mode === 'navigate') event.respondWith(openPage())
  // The name of a file in there changes with its content, so the kept one is never outdated.
  else if (pathname.startsWith('/assets/')) {
    event.respondWith(caches.match(request).then(kept => kept ?? fetch(request)))
  }
})
