/** A screen that has no heading by then has none. */
const LOADED_AFTER = 10_000

let stop = () => {}

/**
 * Takes the focus to the heading of the screen that was opened, as soon as it has one: so it is read to whoever doesn't
 * see the page, and keys go on from there. Whatever else takes the focus keeps it, such as a form that opens at once.
 */
export function focusHeading(): void {
  stop()
  let page: HTMLElement | null = null
  const end = Date.now() + LOADED_AFTER
  const look = setInterval(() => {
    const focused = document.activeElement
    if (!page) {
      page = document.querySelector('main')
      if (!page || focused?.closest('main, [role=dialog]')) return stop()
      page.tabIndex = -1
      page.focus({ preventScroll: true })
    } else if (focused !== page || Date.now() > end) return stop()
    const heading = page.querySelector('h1')
    if (!heading) return
    heading.tabIndex = -1
    heading.focus({ preventScroll: true })
    stop()
  }, 20)
  stop = () => clearInterval(look)
}
