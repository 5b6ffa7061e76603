import { useCallback, useMemo, useRef, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { ChatMessage } from '../../foundation/backend/schema'
import { readyTenant } from '../../foundation/backend/tenantContext'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'
import { cleanChatText } from '../../foundation/collaboration/chat'
import { uid } from '../../foundation/text/uid'

const ASKED_EVERY_MS = 4000
const STORED_ALREADY = '23505'

/**
 * What each room was sent without an answer yet. Sent again it bears the same id, so that it is stored once, also after the
 * room was closed; what somebody types anew is another message.
 */
const unanswered = new Map<string, { id: string; body: string }>()

/** The latest messages of an open room, and the ways to change them; both throw what the service refuses with. */
export function useRoomMessages(room: string, me: { id: string; name: string }) {
  const [messages, setMessages] = useState<ChatMessage[] | null>(null)
  const shown = useRef('')
  /** An answer to what was asked before a change here doesn't know of it. */
  const changes = useRef(0)

  const ask = useCallback(async () => {
    const before = changes.current
    const { data } = await supabase.rpc('chat_room', { p_room: room, p_shown: shown.current })
    if (!data || before !== changes.current) return
    shown.current = data.mark
    setMessages(data.messages)
  }, [room])
  useAskedAgain(ask, ASKED_EVERY_MS)

  const change = useCallback((patch: (known: ChatMessage[]) => ChatMessage[]) => {
    changes.current++
    shown.current = ''
    setMessages(known => patch(known ?? []))
  }, [])

  const { id: sender_id, name: sender_name } = me
  const actions = useMemo(
    () => ({
      typeAnew: () => unanswered.delete(room),
      async send(text: string): Promise<void> {
        const body = cleanChatText(text)
        const tenant_id = readyTenant('4c')
        if (!body || !tenant_id) return
        const before = unanswered.get(room)
        const sent = before?.body === body ? before : { id: uid(), body }
        unanswered.set(room, sent)
        const { data, error } = await supabase
          .from('chat_messages')
          .insert({ ...sent, channel: room, sender_id, sender_name, tenant_id })
          .select()
          .single()
        if (error && error.code !== STORED_ALREADY) throw error
        if (unanswered.get(room) === sent) unanswered.delete(room)
        change(known => (data ? [...known, data] : known))
      },
      async remove({ id }: ChatMessage): Promise<void> {
        await supabase.from('chat_messages').delete().eq('id', id).throwOnError()
        change(known => known.filter(message => message.id !== id))
      },
    }),
    [room, sender_id, sender_name, change],
  )
  return { messages, ...actions }
}
