import type { Caller, PGlite } from './database'

export async function handleRest(_request: Request, _context: { db: PGlite; caller: Caller }): Promise<Response> {
  return Response.json({ code: 'PGRST000', message: 'Not built yet', details: null, hint: null }, { status: 501 })
}
