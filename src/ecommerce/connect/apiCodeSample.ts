/** What a store's server can do, in the order in which a developer tries it. */
export const SAMPLE_ROUTES = { ping: '/ping', catalog: '/catalog', order: '/orders', status: '/order-status' } as const
export type SampleRoute = keyof typeof SAMPLE_ROUTES

export const SAMPLE_LANGUAGES = { curl: 'cURL', node: 'Node.js', php: 'PHP', python: 'Python' } as const
export type SampleLanguage = keyof typeof SAMPLE_LANGUAGES

/**
 * Kept as text, so that the samples show this very layout. It has to stay valid JSON, and without
 * single quotes, because the cURL and PHP samples put it between such quotes.
 */
export const SAMPLE_ORDER_BODY = `{
  "external_id": "W-1001",
  "customer": { "name": "Sara Alharbi", "phone": "0500000000" },
  "currency": "SAR",
  "total": 1150,
  "items": [ { "listing_id": "LISTING_ID", "qty": 1 } ],
  "payment": { "method": "card", "gateway": "tap", "status": "paid", "amount": 1150, "reference": "ch_123", "fee": 25 }
}`

/**
 * Names the same external_id as the order above, so that the second call concerns the order that
 * the first one sent.
 */
export const SAMPLE_PAYMENT_BODY = `{
  "external_id": "W-1001",
  "payment": { "status": "paid", "method": "card", "gateway": "tap", "amount": 1150, "reference": "ch_123", "fee": 25 }
}`

/**
 * A route without an entry is called without a body, which makes it a GET in each language.
 */
const BODIES: { [Route in SampleRoute]?: string } = { order: SAMPLE_ORDER_BODY, status: SAMPLE_PAYMENT_BODY }

interface Call {
  url: string
  key: string
  body?: string
}

/** As it stands inside the call, which is indented. */
const inside = (body: string): string => body.replaceAll('\n', '\n  ')
/**
 * Python writes its booleans with a capital. The replacement works on the whole text, so it would
 * also change these words inside a quoted value; a null would stay as it is.
 */
const inPython = (body: string): string => inside(body.replaceAll('true', 'True').replaceAll('false', 'False'))

/**
 * Each writer answers lines, which apiCodeSample joins. The record's type demands one for every
 * language in SAMPLE_LANGUAGES.
 */
const WRITERS: Record<SampleLanguage, (call: Call) => string[]> = {
  // The only writer that spells out the key; the others read it from the environment. The body
  // stays unindented, as it stands between quotes.
  curl: ({ url, key, body }) =>
    body
      ? [
          `curl -X POST "${url}" \\`,
          `  -H "x-api-key: ${key}" \\`,
          `  -H "Content-Type: application/json" \\`,
          `  -d '${body}'`,
        ]
      : [`curl "${url}" \\`, `  -H "x-api-key: ${key}"`],
  // JSON is also a valid JavaScript literal, so the body is pasted as an object and turned into
  // text by the sample itself.
  node: ({ url, body }) => [
    ...(body
      ? [
          `const res = await fetch("${url}", {`,
          '  method: "POST",',
          '  headers: { "x-api-key": process.env.NAVO_KEY, "Content-Type": "application/json" },',
          `  body: JSON.stringify(${inside(body)}),`,
          '});',
        ]
      : [`const res = await fetch("${url}", { headers: { "x-api-key": process.env.NAVO_KEY } });`]),
    'console.log(res.status, await res.json());',
  ],
  // CURLOPT_RETURNTRANSFER makes curl_exec return the answer, which the last line then prints; the
  // body stays a quoted string.
  php: ({ url, body }) => [
    '<?php',
    `$ch = curl_init("${url}");`,
    ...(body
      ? [
          'curl_setopt_array($ch, [',
          '  CURLOPT_POST => true,',
          '  CURLOPT_RETURNTRANSFER => true,',
          '  CURLOPT_HTTPHEADER => ["x-api-key: " . getenv("NAVO_KEY"), "Content-Type: application/json"],',
          `  CURLOPT_POSTFIELDS => '${body}',`,
          ']);',
        ]
      : [
          'curl_setopt_array($ch, [CURLOPT_RETURNTRANSFER => true, CURLOPT_HTTPHEADER => ["x-api-key: " . getenv("NAVO_KEY")]]);',
        ]),
    'echo curl_exec($ch);',
  ],
  // The json argument of requests encodes the body and sets the content type, so no such header is
  // written.
  python: ({ url, body }) => [
    'import os, requests',
    ...(body
      ? [`r = requests.post("${url}",`, '  headers={"x-api-key": os.environ["NAVO_KEY"]},', `  json=${inPython(body)})`]
      : [`r = requests.get("${url}", headers={"x-api-key": os.environ["NAVO_KEY"]})`]),
    'print(r.status_code, r.json())',
  ],
}

/** A call as a developer pastes it; empty for a route or a language that there isn't. */
export function apiCodeSample(route: string, language: string, base: string, key = 'YOUR_KEY'): string {
  // Own keys only: a name such as "toString", which every object inherits, would otherwise pass
  // for a route.
  if (!Object.hasOwn(SAMPLE_ROUTES, route) || !Object.hasOwn(WRITERS, language)) return ''
  const called = route as SampleRoute
  // Base and path are simply joined, so the base must not end in a slash: the order route adds
  // "/orders" to it.
  const call = { url: base + SAMPLE_ROUTES[called], key, body: BODIES[called] }
  return WRITERS[language as SampleLanguage](call).join('\n')
}
