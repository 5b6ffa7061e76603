import { type DragEvent, useState } from 'react'

/** Begins the drag of a task. */
export const carryTask =
  (id: string) =>
  ({ dataTransfer }: DragEvent) =>
    dataTransfer.setData('text/plain', id)

/** Lets tasks be dropped on an element, which gets `target`; `over` while one hangs above it. */
export function useTaskDrop(editable: boolean, onDropped: (id: string) => void) {
  const [over, setOver] = useState(false)
  const target = {
    onDragOver(event: DragEvent) {
      event.preventDefault()
      setOver(true)
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setOver(false)
    },
    onDrop(event: DragEvent) {
      event.preventDefault()
      setOver(false)
      onDropped(event.dataTransfer.getData('text/plain'))
    },
  }
  return { over, target: editable ? target : {} }
}
