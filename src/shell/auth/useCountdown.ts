import { useEffect, useState } from 'react'

/** Seconds that count down to 0, and the way to start them again. */
export function useCountdown(seconds: number): [number, (seconds: number) => void] {
  const [left, setLeft] = useState(seconds)
  const counting = left > 0
  useEffect(() => {
    if (!counting) return
    const timer = setInterval(() => setLeft(last => Math.max(0, last - 1)), 1000)
    return () => clearInterval(timer)
  }, [counting])
  return [left, setLeft]
}
