import type { Caller } from './database'

/** What the tables' interface refuses, in the shape that the client and the pages read. */
export class RestRefusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly details: string | null = null,
  ) {
    super(message)
  }

  toResponse(hint: string | null = null): Response {
    const { code, details, message } = this
    return Response.json({ code, details, hint, message }, { status: this.status })
  }
}

/** The database's own error as the hosted service answers it, or nothing when it is a fault of this backend. */
export function databaseRefusal(error: unknown, caller: Caller): Response | undefined {
  if (!(error instanceof Error) || !('code' in error) || typeof error.code !== 'string') return
  const detail = 'detail' in error && typeof error.detail === 'string' ? error.detail : null
  const hint = 'hint' in error && typeof error.hint === 'string' ? error.hint : null
  return new RestRefusal(statusOf(error.code, caller), error.code, error.message, detail).toResponse(hint)
}

function statusOf(code: string, caller: Caller): number {
  if (code === '42501') return caller.role === 'anon' ? 401 : 403
  if (code === '42P01' || code === '42883') return 404
  if (code === '23503' || code === '23505') return 409
  if (/^(25|40|5[^4]|XX)/.test(code)) return 500
  return 400
}
