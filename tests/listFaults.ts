/** What is wrong with the list that a page shows, as its user sees or hears it. Runs inside the page. */
export function listFaults(highest: number): string[] {
  const main = document.querySelector('main')
  if (!main) return ['there is no screen']
  window.scrollTo(0, 0)
  const faults = new Set<string>()

  /** Figures that stand alone, and amounts inside a text, with the currency that belongs to them. */
  const FIGURE = /(?<![\w,.-])[-−+]?\d{1,3}(,\d{3})+(\.\d+)?( ?[A-Z]{3}\b| ?ر\.س)?|^[-−+]?[\d,]*\.?\d+ ?%?$/g
  /** Dates, and codes with numbers. */
  const CODE = /(?=[a-z]*-?\d)[a-z\d]+(-[a-z\d]+)+/gi
  const texts = document.createTreeWalker(main, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode
    const around = text.parentElement
    if (!around?.checkVisibility({ visibilityProperty: true }) || around.closest('.sr-only, svg, option, thead, code'))
      continue
    const words = text.textContent ?? ''
    const tell = (part: string, fault: string | undefined) => {
      if (fault) faults.add(`${part} is ${fault}${words === part ? '' : ` in «${words.slice(0, 60)}»`}`)
    }
    for (const { 0: figure, index } of words.matchAll(FIGURE)) {
      tell(figure, figureFault(around, rangeOf(text, index, figure.length)))
    }
    for (const { 0: code, index } of words.matchAll(CODE)) tell(code, codeFault(text, index, code.length))
    if (around.closest('.truncate')) tell(words.slice(0, 60), nameFault(around, text, words.search(/\p{L}/u)))
  }

  for (const table of main.querySelectorAll<HTMLTableElement>('.records')) tellLeftColumns(table)
  for (const row of main.querySelectorAll('.records > tbody > tr:not(:has(> [colspan]))')) tellNameless(row)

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

  function rangeOf(text: Node, from: number, length = 1): Range {
    const range = document.createRange()
    range.setStart(text, from)
    range.setEnd(text, from + length)
    return range
  }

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
      // Sums stay in view, and what lies below them can be scrolled there.
      if (seen?.closest('tfoot')) continue
      // Words beside it in the same line lie beside it, also where their boxes meet.
      if (!seen || seen.contains(around) || around.contains(seen) || getComputedStyle(seen).display === 'inline')
        continue
      return `covered by ${seen.outerHTML.slice(0, 200)}`
    }
  }

  function codeFault(text: Node, at: number, length: number): string | undefined {
    const first = rangeOf(text, at).getBoundingClientRect()
    const last = rangeOf(text, at + length - 1).getBoundingClientRect()
    if (last.top > first.top + 4) return 'torn apart'
    if (last.left < first.left) return 'the other way round'
  }

  /** A name that has no room loses its end. */
  function nameFault(around: Element, text: Node, start: number): string | undefined {
    const box = around.closest('.truncate')
    if (!box || document.createTreeWalker(box, NodeFilter.SHOW_TEXT).nextNode() !== text) return
    const room = box.getBoundingClientRect()
    // What only screen readers get takes no room.
    if (room.width < 3 || start < 0) return
    const first = rangeOf(text, start).getBoundingClientRect()
    if (first.left < room.left - 1 || first.right > room.right + 1) return 'without its beginning'
  }

  /** States and alerts stay longer than texts. */
  function tellLeftColumns({ tHead, tBodies }: HTMLTableElement): void {
    const columns = [...(tHead?.rows[0]?.cells ?? [])].map(head => {
      const cells = [...tBodies].flatMap(({ rows }) => [...rows].flatMap(row => row.cells[head.cellIndex] ?? []))
      const isState = cells.some(cell => cell.querySelector('[data-badge], [role="switch"]'))
      const isDetail = !head.matches('.text-right') && cells.some(({ dataset }) => dataset.part === 'detail')
      return { name: head.textContent, shown: head.checkVisibility(), isState, isText: isDetail && !isState }
    })
    const text = columns.find(({ shown, isText }) => shown && isText)
    for (const { name, shown, isState } of text ? columns : []) {
      if (isState && !shown) faults.add(`${name} has left before ${text?.name}`)
    }
  }

  /** Whoever doesn't see beside which record a button stands hears it. A number to call says by itself whose it is. */
  function tellNameless(row: Element): void {
    const plain = (text: string | null) => (text ?? '').replace(/[\u2066-\u2069]/g, '')
    const heading = row.querySelector(':scope > th[scope="row"]')
    const parts = heading ? [heading, ...heading.querySelectorAll('*')] : []
    const names = parts.map(({ textContent }) => plain(textContent).trim()).filter(name => name.length > 2)
    for (const control of row.querySelectorAll('button, a:not([href^="tel:"]), select, input')) {
      if (heading?.contains(control) || !control.checkVisibility()) continue
      const label = plain(control.getAttribute('aria-label') ?? control.getAttribute('title'))
      const ids = control.getAttribute('aria-labelledby')?.split(' ') ?? []
      if (parts.some(({ id }) => id && ids.includes(id)) || names.some(name => label.includes(name))) continue
      // Of an account only its name, without its number.
      if (label.includes(': ') && names[0]?.includes(label.split(': ')[0])) continue
      faults.add(`nobody hears whose it is: ${control.outerHTML.slice(0, 200)}`)
    }
  }
}
