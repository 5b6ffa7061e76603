import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { useScanner } from '../devices/useScanner'
import { type TillMessage, uploadMessages } from '../offlineOutbox/messages'
import { savedCopy } from '../offlineOutbox/outbox'
import type { ReceiptModel } from '../offlineOutbox/receipt'
import { renewStock } from '../offlineOutbox/renewStock'
import { getTillTenant, loadTillSnapshot, type TillSnapshot } from '../offlineOutbox/tillSnapshot'
import { useOutbox } from '../offlineOutbox/useOutbox'
import { NotReady } from './NotReady'
import { Till } from './Till'
import { tillText } from './texts'

const UPLOAD_EVERY_MS = 20_000
const RENEW_EVERY_MS = 60_000

/**
 * Sells on a device whose network is gone, from what the cashier's screen has stored there. Whatever it sells waits on the
 * device, and is brought in whenever there is a network.
 */
export function OfflineTill() {
  const { lang } = useLanguage()
  const tenant = getTillTenant()
  const { snapshot, take } = useSnapshot(tenant)
  const [message, setMessage] = useState<TillMessage | null>(null)
  /** Of sales whose page died before their customers got them. */
  const [interrupted, setInterrupted] = useState<ReceiptModel[]>([])
  // Until the device has answered, scans wait for it.
  useScanner(() => {}, false)

  const outbox = useOutbox({
    tenant,
    everyMs: UPLOAD_EVERY_MS,
    onUploaded(result, asked) {
      const count = result.done.length
      if (count > 0) setMessage({ kind: 'success', text: fillCounts(tillText(lang, 'uploaded'), { count }) })
      else if (asked) setMessage(uploadMessages(result, lang, asked)[0] ?? null)
    },
    onInterrupted: receipts => setInterrupted(others => [...others, ...receipts]),
  })

  const renewItems = useEffectEvent(async () => {
    if (!snapshot) return
    // What is brought in first is no longer there.
    await outbox.upload()
    // Without an answer the device sells from what it knows.
    const renewed = await renewStock(snapshot).catch(() => null)
    // At once: what was sold before it no longer comes off.
    if (renewed) take(renewed)
  })
  const askForItems = useCallback(() => renewItems(), [])
  // It stays open for days, and would sell at the prices of the first one.
  useAskedAgain(snapshot && outbox.online ? askForItems : null, RENEW_EVERY_MS)

  if (snapshot === undefined) return null
  if (snapshot === null) return <NotReady />
  return (
    <Till
      tenant={tenant}
      snapshot={snapshot}
      outbox={outbox}
      message={message}
      setMessage={setMessage}
      interrupted={interrupted[0]}
      onInterruptedSeen={() => setInterrupted(others => others.slice(1))}
    />
  )
}

/**
 * Undefined until the device has answered, null when it holds nothing to sell from. When the cashier's screen saves a newer
 * one, that is read.
 */
function useSnapshot(tenant: string) {
  const copy = savedCopy(tenant)
  const [loaded, setLoaded] = useState<{ tenant: string; snapshot: TillSnapshot | null }>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: another copy is another answer
  useEffect(() => {
    let isWanted = true
    loadTillSnapshot(tenant).then(snapshot => isWanted && setLoaded({ tenant, snapshot }))
    return () => {
      isWanted = false
    }
  }, [tenant, copy])
  return {
    snapshot: loaded?.tenant === tenant ? loaded.snapshot : undefined,
    take: (snapshot: TillSnapshot) => setLoaded({ tenant, snapshot }),
  }
}
