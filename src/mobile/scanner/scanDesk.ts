import { createStore } from '../../foundation/store'
import { datedName, newKeptId } from '../keptId'
import { rotatePageJpeg } from './imageDesk'
import { clearDesk, type Desk, readDesk, writeDesk } from './keptDesk'
import type { ScanDocument } from './scans'

/** What is being scanned. It outlives the screen and the page: neither a tap on another tab nor a newer app throws a page away. */
export const scanDesk = createStore<Desk>({ photos: [], draft: null, isKept: true })

let isWriting = false
/** Writes down what is on the desk, and again what was changed meanwhile. A phone without room goes on without it. */
async function keepDesk() {
  if (isWriting) return
  isWriting = true
  let desk: Desk
  do {
    desk = scanDesk.get()
    await (desk.draft ? writeDesk(desk) : clearDesk()).catch(() => {})
  } while (desk !== scanDesk.get())
  isWriting = false
}
scanDesk.subscribe(keepDesk)
readDesk().then(
  desk => desk && !scanDesk.get().draft && scanDesk.set(desk),
  () => {},
)

export const draftNow = (): ScanDocument =>
  scanDesk.get().draft ?? {
    id: newKeptId('sc-', 4),
    name: datedName('مستند'),
    created: new Date().toISOString(),
    pages: [],
  }
export const changeDraft = (changes: Partial<ScanDocument>) =>
  scanDesk.set({ draft: { ...draftNow(), ...changes }, isKept: false })

let lastTurn: Promise<unknown> = Promise.resolve()

/** Turning a page takes a while. What comes next, such as another turn, finds the pages as this one left them. */
export function afterTurns<Result>(work: () => Promise<Result>): Promise<Result> {
  const done = lastTurn.then(work)
  lastTurn = done.catch(() => {})
  return done
}

export const turnDraftPage = (place: number): Promise<void> =>
  afterTurns(async () => {
    const page = scanDesk.get().draft?.pages[place]
    if (!page) return
    const turned = await rotatePageJpeg(page)
    const { draft } = scanDesk.get()
    if (draft) changeDraft({ pages: draft.pages.map(known => (known === page ? turned : known)) })
  })

export const dropDraft = () => scanDesk.set({ draft: null, photos: [], isKept: true })
