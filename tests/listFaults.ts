/** What is wrong with the list that a page shows, as its user sees it. Runs inside the page. */
export function listFaults(highest: number): string[] {
  const main = document.querySelector('main')
  if (!main) return ['there is no screen']
  window.scrollTo(0, 0)
  const faults = new Set<string>()

  /** Figures that stand alone, and amounts inside a text, with the currency that belongs to them. */
  const FIGURE = /(?<![\w,.-])[-−+]?\d{1,3}(,\d{3})+(\.\d+)?( ?[A-Z]{3}\b| ?ر\.س)?|^[-−+]?[\d,]*\.?\d+ ?%?$/g
  const texts = document.createTreeWalker(main, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode
    const around = text.parentElement
    if (!around?.checkVisibility({ visibilityProperty: true }) || around.closest('.sr-only, svg, option, thead'))
      continue
    for (const { 0: figure, index } of (text.textContent ?? '').matchAll(FIGURE)) {
      const range = document.createRange()
      range.setStart(text, index)
      range.setEnd(text, index + figure.length)
      const fault = figureFault(around, range)
      const words = text.textContent === figure ? '' : ` in «${text.textContent?.slice(0, 60)}»`
      if (fault) faults.add(`${figure} is ${fault}${words}`)
    }
  }

  const record = main.querySelector('.records > tbody > tr:not(:has([colspan])), [data-record]')
  const top = Math.round(record?.getBoundingClientRect().top ?? 0)
  if (top > highest) faults.add(`the first record stands at ${top}`)
  if (!record && main.querySelector('.records')) faults.add('the company has no such record')

  const filled = [...main.querySelectorAll('button.bg-brand')].filter(button => button.checkVisibility())
  if (filled.length > 1) faults.add(`filled buttons: ${filled.map(({ textContent }) => textContent).join(', ')}`)
  let last = 0
  for (const { tagName } of main.querySelectorAll('h1, h2, h3, h4')) {
    const level = Number(tagName[1])
    if (level > last + 1) faults.add(`h${level} follows h${last}`)
    last = level
  }
  return [...faults]

  function figureFault(around: Element, range: Range): string | undefined {
    const [figure, ...others] = range.getClientRects()
    if (!figure?.width) return
    if (others.some(({ top }) => top > figure.top + 4)) return 'torn apart'
    for (let box: Element | null = around; box && box !== main; box = box.parentElement) {
      const { overflowX, overflowY, display } = getComputedStyle(box)
      if (overflowX === 'visible' || display === 'inline') continue
      const room = box.getBoundingClientRect()
      const cuts = overflowX !== 'auto' && overflowX !== 'scroll'
      // What has no room may be left out whole, but for columns that somebody would have to scroll to.
      if (cuts && (figure.left >= room.right || figure.right <= room.left)) return
      if (overflowY !== 'visible' && (figure.top >= room.bottom - 2 || figure.bottom <= room.top + 2)) return
      if (figure.left < room.left - 1 || figure.right > room.right + 1) return 'cut'
    }
    const y = figure.top + figure.height / 2
    for (const x of [figure.left + 1, figure.left + figure.width / 2, figure.right - 1]) {
      const seen = document.elementFromPoint(x, y)
      // Words beside it in the same line lie beside it, also where their boxes meet.
      if (!seen || seen.contains(around) || around.contains(seen) || getComputedStyle(seen).display === 'inline')
        continue
      return `covered by ${seen.outerHTML.slice(0, 200)}`
    }
  }
}
