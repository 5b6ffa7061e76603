type Text = string | null | undefined

/** Compares dates and times as the texts they are, the latest first; missing ones go last. */
export function newestFirst(a: Text, b: Text): number {
  const [left, right] = [a ?? '', b ?? '']
  return left === right ? 0 : left > right ? -1 : 1
}
