import { type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Employee } from '../../foundation/backend/schema'
import type { DayStatus } from '../attendanceDay'
import { cellsBetween, type Place } from './cellsBetween'

interface Box {
  emp: Employee
  date: string
}

/** What the brush passed since the button was pressed. */
interface Stroke {
  status: DayStatus
  at: Place
  boxes: Map<string, Box>
}

/** The boxes under strokes that aren't saved yet, by employee and date. */
type Painted = ReadonlyMap<string, ReadonlyMap<string, Stroke>>

const keyOf = ({ emp, date }: Box) => `${emp.id} ${date}`

/** The place of a box among the rows and the days. */
export const placeOf = (target: EventTarget | null): Place | null => {
  const cell = target instanceof Element ? target.closest<HTMLElement>('[data-kind]') : null
  return cell && [Number(cell.dataset.row), Number(cell.dataset.day)]
}

interface BrushInput {
  brush: DayStatus
  /** The box at a place, if the brush may change it. */
  boxAt: (place: Place) => Box | null
  save: (boxes: Box[], status: DayStatus) => Promise<unknown>
}

/**
 * A brush over the boxes of a month. A stroke shows as it goes, and is saved as one when the button is released. Whoever is
 * quicker than the server goes on painting: strokes are saved one after the other.
 */
export function useBrush({ brush, boxAt, save }: BrushInput) {
  const [painted, setPainted] = useState<Painted>(new Map())
  const current = useRef<Stroke | null>(null)
  const queue = useRef<Promise<unknown>>(Promise.resolve())

  // By the time that it is its turn, the days before it were saved and changed what the sheet knows.
  const saveLatest = useEffectEvent(save)
  const enqueue = (boxes: Box[], status: DayStatus) => {
    queue.current = queue.current.then(() => saveLatest(boxes, status))
    return queue.current
  }

  function paintTo(stroke: Stroke, place: Place) {
    const passed = cellsBetween(stroke.at, place)
      .map(boxAt)
      .filter(box => box !== null)
      .filter(box => !stroke.boxes.has(keyOf(box)))
    stroke.at = place
    if (passed.length === 0) return
    for (const box of passed) stroke.boxes.set(keyOf(box), box)
    setPainted(known => {
      const next = new Map(known)
      for (const { emp, date } of passed) next.set(emp.id, new Map(next.get(emp.id)).set(date, stroke))
      return next
    })
  }

  /** Takes a stroke off the boxes, but not one that came over it. */
  const lift = (stroke: Stroke) =>
    setPainted(known => {
      const next = new Map(known)
      for (const { emp, date } of stroke.boxes.values()) {
        const own = new Map(next.get(emp.id))
        if (own.get(date) === stroke) own.delete(date)
        if (own.size > 0) next.set(emp.id, own)
        else next.delete(emp.id)
      }
      return next
    })

  const finish = useEffectEvent(async () => {
    const stroke = current.current
    current.current = null
    if (!stroke || stroke.boxes.size === 0) return
    await enqueue([...stroke.boxes.values()], stroke.status)
    lift(stroke)
  })
  // The button can be released anywhere.
  useEffect(() => {
    const released = () => {
      finish()
    }
    window.addEventListener('pointerup', released)
    return () => window.removeEventListener('pointerup', released)
  }, [])

  return {
    painted,
    enqueue,
    handlers: {
      onPointerDown(event: PointerEvent) {
        const place = placeOf(event.target)
        if (!place || event.button !== 0) return
        // Otherwise a finger would keep all that follows on this box.
        if (event.target instanceof Element) event.target.releasePointerCapture?.(event.pointerId)
        current.current = { status: brush, at: place, boxes: new Map() }
        paintTo(current.current, place)
      },
      onPointerOver(event: PointerEvent) {
        const place = current.current && placeOf(event.target)
        if (place && current.current) paintTo(current.current, place)
      },
      /** A finger scrolled. */
      onPointerCancel() {
        if (current.current) lift(current.current)
        current.current = null
      },
    },
  }
}
