import { useCallback, useEffect, useState } from 'react'
import { answersInOrder } from '../foundation/backend/answersInOrder'
import { callMobileApi } from './callMobileApi'
import { mobileErrorText } from './errorTexts'

interface MobileData<Reply> {
  /** The last answer; it stays while a newer one is on its way, and when none comes. */
  data: Reply | null
  /** Why the last try gave nothing. */
  error: string | null
  reload: () => Promise<void>
}

/**
 * What an action answers, asked when the screen opens and whenever `params` change. `onAuthFail` is a function that stays
 * the same, as those of the root do.
 */
export function useMobileData<Reply extends object>(
  action: string,
  onAuthFail: () => void,
  params: object = {},
): MobileData<Reply> {
  const [data, setData] = useState<Reply | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [answers] = useState(answersInOrder)
  const asked = JSON.stringify(params)

  const reload = useCallback(async () => {
    const counts = answers.ask()
    const reply = await callMobileApi<Reply>(action, JSON.parse(asked))
    if (!counts(!reply.ok)) return
    if (reply.ok) {
      setData(reply)
      setError(null)
    } else if (reply.error === 'unauthorized') onAuthFail()
    else setError(mobileErrorText(reply))
  }, [action, asked, answers, onAuthFail])

  useEffect(() => {
    setError(null)
    reload()
    return answers.forget
  }, [reload, answers])

  return { data, error, reload }
}
