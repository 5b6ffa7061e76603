/** What a message's field keeps once the message has arrived: people type on while it is on its way. */
export const typedSince = (sent: string, typed: string): string =>
  typed.startsWith(sent) ? typed.slice(sent.length).trimStart() : typed
