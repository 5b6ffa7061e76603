import { type ReactNode, useEffect, useRef } from 'react'
import { Notice } from './Notice'

/** What came of a step, or why nothing did. */
export interface Told {
  tone: 'good' | 'warn' | 'risk'
  text: string
}

interface StepNoticeProps {
  told: Told | undefined
  /** What can follow from it. */
  action?: ReactNode
  testId: string
}

/** Tells it above the list, and brings it into view: the button can stand far below. */
export function StepNotice({ told, action, testId }: StepNoticeProps) {
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (told) place.current?.scrollIntoView({ block: 'nearest' })
  }, [told])
  return (
    told && (
      <div ref={place} data-sec="">
        <Notice tone={told.tone} role="status" action={action} testId={testId}>
          {told.text}
        </Notice>
      </div>
    )
  )
}
