import { useLayoutEffect, useState } from 'react'

/** The handlers of now in an object that stays the same, so that rows which didn't change aren't drawn again. */
export function useSteady<Handlers extends object>(handlers: Handlers): Handlers {
  const [steady] = useState(() => ({ ...handlers }))
  useLayoutEffect(() => {
    Object.assign(steady, handlers)
  })
  return steady
}
