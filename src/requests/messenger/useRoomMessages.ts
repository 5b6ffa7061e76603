import { useCallback, useMemo, useRef, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { ChatMessage } from '../../foundation/backend/schema'
import { readyTenant } from '../../foundation/backend/tenantContext'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'
import { cleanChatText } from '../../foundation/collaboration/chat'
import { uid } from '../../foundation/text/uid'

const ASKED_EVERY_MS = 4000
const STORED_ALREADY = '23505'

/** The latest messages of an open room, and the ways to change them; both throw what the service refuses with. */
export function useRoomMessages(room: string, me: { id: string; name: string }) {
  const [messages, setMessages] = useState<ChatMessage[] | null>(null)
  const shown = useRef('')
  /** An answer to what was asked before a change here doesn't know of it. */
  const changes = useRef(0)
  /** A message whose answer was lost is sent again under its id, so that it is stored once, until somebody types anew. */
  const unanswered = useRef({ id: '', body: '' })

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
      typeAnew() {
        unanswered.current = { id: '', body: '' }
      },
      async send(text: string): Promise<void> {
        const body = cleanChatText(text)
        const tenant_id = readyTenant('4c')
        if (!body || !tenant_id) return
        if (unanswered.current.body !== body) unanswered.current = { id: uid(), body }
        const { id } = unanswered.current
        const { data, error } = await supabase
          .from('chat_messages')
          .insert({ id, channel: room, sender_id, sender_name, body, tenant_id })
          .select()
          .single()
        if (error && error.code !== STORED_ALREADY) throw error
        unanswered.current = { id: '', body: '' }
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
