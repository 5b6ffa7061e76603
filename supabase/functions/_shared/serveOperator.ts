import { type Call, Refusal, serveUsers } from './serveUsers.ts'

/** Answers only the service's operator. Its codes are those that his console has texts for. */
export function serveOperator(answer: (call: Call) => Promise<object>): void {
  serveUsers(
    async call => {
      const { data } = await call.caller.rpc('is_platform_owner').throwOnError()
      if (data !== true) throw new Refusal('not_authorized', 403)
      return answer(call)
    },
    { unauthorized: 'invalid_or_expired_token', bad_request: 'missing_fields', failed: 'internal_error' },
  )
}
