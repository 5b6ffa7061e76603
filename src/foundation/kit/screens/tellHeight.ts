/**
 * For a bar that lies over everything: keeps its height in a property of the page, so that dialogs make room for it. Made
 * once for each bar, and given to it as its `ref`.
 */
export const tellHeight = (property: '--toasts' | '--foot-bar') => (bar: HTMLElement | null) => {
  if (!bar || typeof ResizeObserver === 'undefined') return
  const { style } = document.documentElement
  const observer = new ResizeObserver(() => style.setProperty(property, `${bar.offsetHeight}px`))
  observer.observe(bar)
  return () => {
    observer.disconnect()
    style.removeProperty(property)
  }
}
