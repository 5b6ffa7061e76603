/*
 * Keeps the phone's tie to its employee and his home data current. The stored identity decides
 * first whether the phone is active; only then do the polling and the photo request start. Replies
 * to `home` can turn it to refused or none, which ends the polling, and good ones also go to local
 * storage, where the next opening begins. `loadHome` runs its replies through one `answers`
 * object, and `resetBinding` makes that forget before it empties state and storage.
 */
import { useCallback, useEffect, useState } from 'react'
import { answersInOrder } from '../foundation/backend/answersInOrder'
import { readLocalJson, recall, remember, writeLocalJson } from '../foundation/remember'
import { callMobileApi } from './callMobileApi'
import { resendLeft } from './checkIn/leaving'
import { type EmployeeHome, rememberedHome } from './employeeHome'
import { mobileErrorText } from './errorTexts'
import { deleteIdentity, readIdentity } from './identityStore'

const HOME_KEY = 'navo-home'
const PHOTO_KEY = 'navo-photo'
const POLL_MS = 30_000
/** Somebody may stand at the gate and wait for the connection. */
const RETRY_MS = 5000

/** Whose phone it is: not read yet, nobody's, an employee's, or one that the backend refuses. */
type Binding = 'reading' | 'none' | 'active' | 'refused'

/** The owner of this phone, with what his first page shows; asked again all the time. */
export function useEmployee() {
  const [binding, setBinding] = useState<Binding>('reading')
  const [home, setHome] = useState(() => rememberedHome(readLocalJson<EmployeeHome | null>(HOME_KEY, null)))
  const [photo, setPhoto] = useState(() => recall(PHOTO_KEY))
  const [homeError, setHomeError] = useState<string | null>(null)

  useEffect(() => {
    readIdentity().then(identity => setBinding(identity ? 'active' : 'none'))
  }, [])

  const [answers] = useState(answersInOrder)
  const loadHome = useCallback(async () => {
    const counts = answers.ask()
    const reply = await callMobileApi<EmployeeHome>('home')
    if (!counts(!reply.ok)) return
    if (reply.ok) {
      setHome(reply)
      setHomeError(null)
      setBinding('active')
      writeLocalJson(HOME_KEY, reply)
      // If `resendLeft` gives true, home is asked again, so the page isn't left with the reply
      // from before the resending.
      if (await resendLeft()) await loadHome()
    } else if (reply.error === 'unauthorized') setBinding('refused')
    else if (reply.error === 'not_activated') setBinding('none')
    else setHomeError(mobileErrorText(reply))
  }, [answers])

  useEffect(() => {
    if (binding !== 'active') return
    // A photo reply that comes after the cleanup is dropped. Otherwise the former owner's photo
    // could return to state and storage after `resetBinding`.
    let isOwner = true
    loadHome()
    callMobileApi<{ photo: string | null }>('photo').then(reply => {
      if (!reply.ok || !isOwner) return
      setPhoto(reply.photo)
      remember(PHOTO_KEY, reply.photo)
    })
    return () => {
      isOwner = false
    }
  }, [binding, loadHome])

  // A boolean and not the text, so the timer starts anew when errors begin or end, but not when
  // one error text follows another.
  const cutOff = homeError !== null
  useEffect(() => {
    if (binding !== 'active') return
    const timer = setInterval(loadHome, cutOff ? RETRY_MS : POLL_MS)
    return () => clearInterval(timer)
  }, [binding, cutOff, loadHome])

  async function resetBinding() {
    await deleteIdentity()
    // An answer about the former owner would bring him back.
    answers.forget()
    remember(HOME_KEY, null)
    remember(PHOTO_KEY, null)
    setHome(null)
    setPhoto(null)
    setHomeError(null)
    setBinding('none')
  }
  const refuse = useCallback(() => setBinding('refused'), [])
  const activated = useCallback(() => setBinding('active'), [])
  return { binding, home, photo, homeError, loadHome, refuse, activated, resetBinding }
}
