import { type Action, procedure } from './calls.ts'

export const messageActions: Record<string, Action> = {
  alerts: procedure('mobile_alerts'),
  notifs: procedure('mobile_notifs'),
  read: procedure('mobile_read'),
  threads: procedure('mobile_threads'),
  thread: procedure('mobile_thread'),
  send: procedure('mobile_send'),
  contacts: procedure('mobile_contacts'),
  cast_scope: procedure('mobile_cast_scope'),
  cast: procedure('mobile_cast'),
}
