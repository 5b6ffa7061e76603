import type { PGlite } from './database'

/** What sign-in needs of the backend. */
export interface AuthContext {
  db: PGlite
  dataDir: string
  /** Where this service and its pages are: links in mails lead there. */
  url: string
  jwtSecret: string
  /** Whether a new owner has to open a link in a mail before the first sign-in. */
  confirmEmail: boolean
  log(line: string): void
}

export type AuthRoute = (request: Request, context: AuthContext, id: string) => Promise<Response>

/** What sign-in refuses, with the codes and statuses that the client and the pages know. */
export class AuthRefusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
  ) {
    super(message)
  }

  toResponse(): Response {
    const weak = this.code === 'weak_password' ? { weak_password: { reasons: ['length'] } } : {}
    return Response.json(
      { code: this.code, message: this.message, ...weak },
      { status: this.status, headers: { 'x-supabase-api-version': '2024-01-01' } },
    )
  }
}

export type Fields = Record<string, unknown>

export async function readFields(request: Request): Promise<Fields> {
  const body: unknown = await request.json().catch(() => undefined)
  if (!isRecord(body)) throw new AuthRefusal(400, 'bad_json', 'Could not parse request body as JSON')
  return body
}

/** A text of the request. Missing counts as empty; anything else is refused. */
export function textField(fields: Fields, name: string): string {
  const value = fields[name] ?? ''
  if (typeof value !== 'string') throw new AuthRefusal(400, 'validation_failed', `${name} must be a text`)
  return value
}

/** A set of metadata. Missing counts as empty; anything else is refused. */
export function recordField(fields: Fields, name: string): Fields {
  const value = fields[name] ?? {}
  if (!isRecord(value)) throw new AuthRefusal(400, 'validation_failed', `${name} must be an object`)
  return value
}

export function emailField(fields: Fields): string {
  const email = textField(fields, 'email').trim().toLowerCase()
  if (!/^[^\s@]+@[^\s@]+$/.test(email) || email.length > 254) {
    throw new AuthRefusal(400, 'validation_failed', 'Unable to validate email address: invalid format')
  }
  return email
}

export function newPasswordField(fields: Fields): string {
  const password = textField(fields, 'password')
  if (password.length < 8) throw new AuthRefusal(422, 'weak_password', 'Password should be at least 8 characters.')
  return password
}

function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
