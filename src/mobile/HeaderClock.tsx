import { useEffect, useState } from 'react'

const ZONE = { timeZone: 'Asia/Riyadh' } as const

/** The company's time and day. */
export function HeaderClock() {
  const [now, setNow] = useState(() => new Date())
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), 15_000)
    return () => clearInterval(timer)
  }, [])
  return (
    <p dir="ltr" className="shrink-0 text-center">
      <strong className="block text-lg leading-6">
        {now.toLocaleTimeString('en-GB', { ...ZONE, hour: '2-digit', minute: '2-digit' })}
      </strong>
      <span className="text-xs text-slate-600">
        {now.toLocaleDateString('en-GB', { ...ZONE, weekday: 'long', day: '2-digit', month: '2-digit' })}
      </span>
    </p>
  )
}
