import type { ChatMessage, Meeting } from '../../foundation/backend/schema'

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    /** Null as long as the page shows the right ones. */
    chat_room: { mark: string; messages: ChatMessage[] } | null
    /** `requests`: a mark for those of departments that are open; `written`: when colleagues last wrote in which rooms. */
    team_news: { moment: string; requests: string; written: Record<string, string>; meetings: Meeting[] }
  }
}
