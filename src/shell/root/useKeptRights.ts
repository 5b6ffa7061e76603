/*
 * Delays a loss of views while a form holds unsaved input. Each render compares the current rights
 * with those last handed out and returns the old ones as long as a view would vanish and something
 * is unsaved. A change that takes no view away passes at once.
 */
import { useEffect, useReducer, useRef } from 'react'
import { roleAccess } from '../../foundation/access/permissions'
import { hasUnsaved } from '../../foundation/forms/unsavedGuard'
import type { ActingEmployee } from '../../foundation/workspace'

interface Rights {
  isAdmin: boolean
  acting: ActingEmployee | null
}

const LOOKS_AGAIN_MS = 1000

/** Who works, and as what. A screen that is taken away waits for what is being typed. */
export function useKeptRights({ isAdmin, acting }: Rights): Rights {
  const now = { isAdmin, acting }
  const kept = useRef(now)
  const [, lookAgain] = useReducer((looks: number) => looks + 1, 0)
  const waits = losesViews(kept.current, now) && hasUnsaved()
  if (!waits) kept.current = now
  // Nothing here is notified when the input is saved or dropped, so while waiting the hook draws
  // itself again every second, and the first look without unsaved input lets the new rights
  // through.
  useEffect(() => {
    if (!waits) return
    const timer = setInterval(lookAgain, LOOKS_AGAIN_MS)
    return () => clearInterval(timer)
  }, [waits])
  return kept.current
}

const viewsOf = ({ isAdmin, acting }: Rights) => roleAccess({ isOwner: false, isAdmin, staff: acting }).views

function losesViews(before: Rights, now: Rights): boolean {
  // Going from [hub, hr] to [hub, crm] loses hr and counts; going from [hub] to [hub, hr] does
  // not.
  const left = viewsOf(now)
  return viewsOf(before).some(view => !left.includes(view))
}
