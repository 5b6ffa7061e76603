/** Whether Ctrl or Cmd was pressed with a letter and nothing else, also while the keyboard writes Arabic. */
export function isShortcut(event: KeyboardEvent, letter: string): boolean {
  const { ctrlKey, metaKey, shiftKey, altKey, key, code } = event
  if (!(ctrlKey || metaKey) || shiftKey || altKey) return false
  return /^[a-z]$/i.test(key) ? key.toLowerCase() === letter : code === `Key${letter.toUpperCase()}`
}
