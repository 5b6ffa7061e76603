// Opens a page without a network: the worker that imports this keeps the page whole, with every file that it loads, and
// never a call of the backend. A newer page is kept beside it, and shown from the next opening on, once all of it is here.

/** `files` lists what the page loads; `kept` begins the names of its caches. */
self.keepPage = ({ page: PAGE, files: FILES, kept: KEPT }) => {
  /** The copies on this device that are whole, the newest last. */
  async function keptPages() {
    const names = (await caches.keys()).filter(name => name.startsWith(KEPT)).sort()
    const pages = await Promise.all(
      names.map(async name => ({ name, page: await caches.match(PAGE, { cacheName: name }) })),
    )
    return pages.filter(({ page }) => page)
  }

  async function keepNewest() {
    const page = await fetch(PAGE, { cache: 'no-cache' })
    if (!page.ok) throw new Error(`${PAGE} answers ${page.status}`)
    // The page names its files, and they name theirs, by what is in them: as long as it stays the same, all does.
    const text = await page.text()
    const kept = (await keptPages()).at(-1)
    if (kept && (await kept.page.text()) === text) return

    const files = await (await fetch(FILES, { cache: 'no-cache' })).json()
    const named = text.match(/\/assets\/[^"']+/g) ?? []
    const isOfPage = named.every(file => files.includes(file) || !/\.(js|css)$/.test(file))
    if (!isOfPage) throw new Error('The pages are being replaced')
    const name = KEPT + Date.now()
    try {
      const cache = await caches.open(name)
      await cache.addAll(new Set([...files, ...named]))
      // It comes last, and makes the others a whole. As a copy, because browsers open no page that was redirected.
      await cache.put(PAGE, new Response(text, { headers: page.headers }))
    } catch (error) {
      await caches.delete(name)
      throw error
    }
    await forgetOld()
  }

  /** The one before may still be open, and load more of itself. */
  async function forgetOld() {
    const last = (await keptPages()).slice(-2).map(({ name }) => name)
    const names = (await caches.keys()).filter(name => name.startsWith(KEPT) && !last.includes(name))
    await Promise.all(names.map(name => caches.delete(name)))
  }

  let keeping
  /** Brings in a newer page, if there is one; one time after the other. */
  function keepNewer() {
    keeping ??= keepNewest().finally(() => {
      keeping = undefined
    })
    return keeping
  }

  const openPage = async request => (await keptPages()).at(-1)?.page ?? fetch(request)
  const openFile = async request => (await caches.match(request)) ?? fetch(request)

  self.addEventListener('install', event => {
    self.skipWaiting()
    event.waitUntil(keepNewer())
  })
  self.addEventListener('fetch', event => {
    const { request } = event
    const { origin, pathname } = new URL(request.url)
    if (request.method !== 'GET' || origin !== self.location.origin) return
    if (request.mode === 'navigate' && pathname.replace(/\/$/, '') === PAGE) {
      event.respondWith(openPage(request))
      // Without a network the kept one stays.
      event.waitUntil(keepNewer().catch(() => {}))
    } else if (/^\/(assets|m\/icons)\//.test(pathname)) {
      event.respondWith(openFile(request))
    }
  })
}
