import { useEffect, useRef } from 'react'
import { Notice } from './Notice'

/** What came of a step, or why nothing did. */
export interface Told {
  tone: 'good' | 'warn' | 'risk'
  text: string
}

/** Tells it above the list, and brings it into view: the button can stand far below. */
export function StepNotice({ told, testId }: { told: Told | undefined; testId: string }) {
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (told) place.current?.scrollIntoView({ block: 'nearest' })
  }, [told])
  return (
    told && (
      <div ref={place} data-sec="">
        <Notice tone={told.tone} role="status" testId={testId}>
          {told.text}
        </Notice>
      </div>
    )
  )
}
