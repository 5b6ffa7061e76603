import { useEffect, useState } from 'react'

/** An address by which the page shows what it holds, for as long as it does. */
export function useObjectUrl(content: Blob): string | undefined {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    const made = URL.createObjectURL(content)
    setAddress(made)
    return () => URL.revokeObjectURL(made)
  }, [content])
  return address
}
