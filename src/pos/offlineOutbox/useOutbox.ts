import { useEffect, useEffectEvent, useReducer, useRef, useState } from 'react'
import { type OutboxSummary, outboxSummary, recoverOutbox } from './outbox'
import type { ReceiptModel } from './receipt'
import { uploadFor } from './sendSale'
import { nothingSent, type SyncResult, syncOutbox } from './syncOutbox'

interface OutboxOptions {
  tenant: string
  /** How often sales that wait are tried again. */
  everyMs: number
  /** After each upload. The user may have `asked` for it, and is told why something stays. */
  onUploaded: (result: SyncResult, asked: boolean) => void
  /** Sales whose page died while they were sent: their customers have yet to get these receipts. */
  onInterrupted: (receipts: ReceiptModel[]) => void
}

export interface OutboxState {
  online: boolean
  uploading: boolean
  /** Sales wait until somebody signs in on this device. */
  signedOut: boolean
  summary: OutboxSummary
  /** Ends once nothing more is being uploaded, also by an upload that was under way. */
  upload: () => Promise<void>
  /** The same for a button. */
  uploadNow: () => Promise<void>
  /** Reads the figures again, after a sale was kept. */
  refresh: () => void
}

/** The sales that wait on this device, brought in whenever there is a chance. */
export function useOutbox({ tenant, everyMs, onUploaded, onInterrupted }: OutboxOptions): OutboxState {
  const [online, setOnline] = useState(navigator.onLine)
  const [uploading, setUploading] = useState(false)
  const [signedOut, setSignedOut] = useState(false)
  const [, refresh] = useReducer((reads: number) => reads + 1, 0)
  const running = useRef<Promise<void> | null>(null)
  const isAsked = useRef(false)

  const upload = () => {
    running.current ??= bringIn()
    return running.current
  }

  const uploadNow = () => {
    isAsked.current = true
    return upload()
  }

  async function bringIn() {
    try {
      await recoverOutbox(tenant, receipt => onInterrupted([receipt]))
      const { pending, attention } = outboxSummary(tenant)
      if (!navigator.onLine) return
      if (pending > 0) {
        setUploading(true)
        const result = await syncOutbox(tenant, uploadFor(tenant))
        setSignedOut(result.signedOut)
        onUploaded(result, isAsked.current)
      } else if (isAsked.current) {
        onUploaded({ ...nothingSent(), attention }, true)
      }
    } finally {
      running.current = null
      isAsked.current = false
      setUploading(false)
      refresh()
    }
  }

  const tryUpload = useEffectEvent(() => void upload())
  useEffect(() => {
    const noteNetwork = () => {
      setOnline(navigator.onLine)
      tryUpload()
    }
    tryUpload()
    const timer = setInterval(tryUpload, everyMs)
    window.addEventListener('online', noteNetwork)
    window.addEventListener('offline', noteNetwork)
    // Another page of this browser has sold or uploaded.
    window.addEventListener('storage', refresh)
    return () => {
      clearInterval(timer)
      window.removeEventListener('online', noteNetwork)
      window.removeEventListener('offline', noteNetwork)
      window.removeEventListener('storage', refresh)
    }
  }, [everyMs])

  return { online, uploading, signedOut, summary: outboxSummary(tenant), upload, uploadNow, refresh }
}
