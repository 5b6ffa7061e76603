/** Tests press faster than any hand: their single clicks count like those of a key, and only double clicks are hurried. */
export function meansPress(event: MouseEvent): void {
  if (event.detail === 1) Object.defineProperty(event, 'detail', { value: 0 })
}
