/** Scrolls a box sideways until a part of it stands in the middle. Nothing around it moves. */
export function centreIn(box: Element, part: Element): void {
  const [around, chosen] = [box, part].map(element => element.getBoundingClientRect())
  box.scrollLeft += chosen.left + chosen.width / 2 - around.left - around.width / 2
}

/** The `ref` of what a wide table or chart shows first, where it doesn't fit. */
export function seenFirst(part: Element | null): void {
  const box = part?.closest('.overflow-auto')
  if (part && box) centreIn(box, part)
}
