import { createStore } from '../../foundation/store'
import { datedName, newKeptId } from '../keptId'
import { rotatePageJpeg } from './imageDesk'
import type { ScanDocument } from './scans'

/** What is being scanned. It outlives the screen: a tap on another tab throws no page away. */
export const scanDesk = createStore<{
  /** Photos that are to become pages. */
  photos: Blob[]
  draft: ScanDocument | null
  /** Whether the phone keeps the draft as it is now. */
  isKept: boolean
}>({ photos: [], draft: null, isKept: true })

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
