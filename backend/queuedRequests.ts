import type { PGlite } from './database'

interface QueuedRequest {
  url: string
  body: unknown
  headers: Record<string, string>
  timeout_milliseconds: number
}

/** Makes the calls that the database asked for by `net.http_post`. One that fails is lost, as on the hosted service. */
export async function sendQueuedRequests(db: PGlite): Promise<void> {
  const { rows } = await db.query<QueuedRequest>(
    'delete from net.http_request_queue returning url, body, headers, timeout_milliseconds',
  )
  await Promise.all(
    rows.map(async ({ url, body, headers, timeout_milliseconds }) => {
      const signal = AbortSignal.timeout(timeout_milliseconds)
      const answer = await fetch(url, { method: 'POST', headers, body: JSON.stringify(body), signal })
      await answer.text()
    }),
  )
}
