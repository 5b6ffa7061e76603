import { useEffect, useState } from 'react'

/** Puts a text on the clipboard, and knows for a moment that it did. */
export function useCopy() {
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(false), 1500)
    return () => clearTimeout(timer)
  }, [copied])

  async function copy(text: string): Promise<void> {
    try {
      await navigator.clipboard.writeText(text)
      setCopied(true)
    } catch {
      // It stands on the page, to be copied by hand.
    }
  }
  return { copied, copy }
}
