import { type FormEvent, useState } from 'react'

/** A field that adds one line after the other: it is free for the next at once, and gets back what wasn't saved. */
export function useNextLine(onAdd: (text: string) => Promise<unknown>) {
  const [text, setText] = useState('')

  async function add(event: FormEvent) {
    event.preventDefault()
    if (!text.trim()) return
    setText('')
    if (!(await onAdd(text.trim()))) setText(next => next || text)
  }
  return { text, setText, add }
}
