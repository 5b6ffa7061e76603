/*
 * Drives the real ScannerScreen and scanDesk, while storage, image work and the page editor are
 * replaced. The replaced storage works on kept and isFull, which tests set and inspect directly.
 * The desk belongs to its module and outlives an unmounted screen, so tests can close and reopen
 * the screen in the middle of a scan.
 */
import { act, fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { isBackTaken } from '../backGuard'
import { playWrapper } from '../native/falseWrapper'
import { ScannerScreen } from './ScannerScreen'
import { dropDraft } from './scanDesk'
import type { ScanDocument } from './scans'

/** What the phone keeps, and whether it has room. */
let kept: ScanDocument[]
/**
 * When true, putScan rejects as a browser without room does.
 */
let isFull: boolean

// Vitest hoists these mocks above the imports. That works because kept and isFull are read only
// when a function is called, not when the mock is made.
vi.mock('./scans', () => ({
  listScans: async () => [...kept],
  getScan: async (id: string) => kept.find(scan => scan.id === id),
  putScan: async (scan: ScanDocument) => {
    if (isFull) throw new DOMException('full', 'QuotaExceededError')
    // Replaces the record with the same id, so keeping a document twice leaves one entry.
    kept = [scan, ...kept.filter(({ id }) => id !== scan.id)]
  },
  deleteScan: async (id: string) => {
    kept = kept.filter(scan => scan.id !== id)
  },
}))
vi.mock('./imageDesk', () => ({
  normalizePageJpeg: async (page: Blob) => page,
  // The delay leaves a turn running while the next button is pressed. Each turn adds an arrow to
  // the file name, so a lost turn shows as a missing arrow.
  rotatePageJpeg: async (page: File) => {
    await new Promise(resolve => setTimeout(resolve, 20))
    return new File(['turned'], `${page.name}↻`, { type: page.type })
  },
}))
// Its work on the picture needs a browser.
vi.mock('./PageEditor', () => ({
  PageEditor: ({ photo, onDone, onCancel }: { photo: File; onDone: (page: Blob) => void; onCancel: () => void }) => (
    <>
      <button type="button" data-testid={`add-${photo.name}`} onClick={() => onDone(photo)} />
      <button type="button" data-testid={`skip-${photo.name}`} onClick={onCancel} />
    </>
  ),
}))

URL.createObjectURL = () => 'blob:page'
URL.revokeObjectURL = () => {}
const onBack = vi.fn()

beforeEach(() => {
  ;[kept, isFull] = [[], false]
  // The desk would otherwise carry one test's draft into the next.
  act(dropDraft)
})

/**
 * An empty async act lets waiting promises finish and React apply what they set.
 */
const settle = () => act(async () => {})
async function open(id?: string) {
  const view = show(<ScannerScreen onBack={onBack} options={{ open: id }} />)
  await settle()
  return view
}
const photo = (name: string, mime = 'image/jpeg') => new File([name], name, { type: mime })
const pick = (...files: File[]) => fireEvent.change(field('scan-gallery'), { target: { files } })
/**
 * The cast holds because the mocks hand the picked files through as pages.
 */
const pagesOf = (scan: ScanDocument) => scan.pages.map(page => (page as File).name)

test('photos become pages one after the other; the one that is skipped is none', async () => {
  await open()
  pick(photo('a'), photo('notes.txt', 'text/plain'), photo('b'), photo('c'))
  // There is no button for notes.txt, since addPhotos takes images only. Skipping b just moves the
  // queue on to c.
  for (const button of ['add-a', 'skip-b', 'add-c']) click(button)
  // A name of spaces is trimmed to nothing, so saving falls back to a dated one.
  type('scan-name', '   ')
  click('scan-save')
  await settle()
  expect(kept.map(pagesOf)).toEqual([['a', 'c']])
  expect(kept[0].name).toMatch(/^مستند \d{4}-\d\d-\d\d \d\d:\d\d$/)
})

test('nobody loses pages by going back, or to another tab', async () => {
  const { unmount } = await open()
  pick(photo('a'))
  click('add-a')
  // The phone's own button asks as the one of the page does.
  act(() => expect(isBackTaken()).toBe(true))
  expect(field('scan-unsaved')).toBeTruthy()
  // Leaving for another tab unmounts the screen; the page has to come back from the desk.
  unmount()
  await open()
  expect(screen.getAllByTestId('scan-page')).toHaveLength(1)
  click('back')
  click('scan-drop')
  expect(screen.queryByTestId('scan-page')).toBeNull()
  // With the draft gone the list is showing, so this press reaches onBack.
  click('back')
  expect(onBack).toHaveBeenCalledOnce()
})

test('a full phone says so, and the pages stay', async () => {
  isFull = true
  await open()
  pick(photo('a'))
  click('add-a')
  click('scan-save')
  await settle()
  expect(field('status-message').textContent).toContain('تعذّر الحفظ على هاتفك')
  expect(screen.getAllByTestId('scan-page')).toHaveLength(1)
})

test('pages can be turned as quickly as somebody presses', async () => {
  const turn = (...places: number[]) => {
    for (const place of places) act(() => screen.getAllByLabelText('تدوير الصفحة')[place].click())
  }
  const { unmount } = await open()
  pick(photo('a'), photo('b'))
  for (const button of ['add-a', 'add-b']) click(button)
  // Pressed without waiting: a gets two turns and b one. Saving joins the same queue, so it stores
  // the pages only after all three.
  turn(0, 0, 1)
  click('scan-save')
  await vi.waitFor(() => expect(kept.map(pagesOf)).toEqual([['a↻↻', 'b↻']]))
  await settle()
  unmount()

  await open(kept[0].id)
  // Continues from the stored a↻↻ and b↻: one more turn for a and two for b give three each.
  turn(0, 1, 1)
  await vi.waitFor(() => expect(kept.map(pagesOf)).toEqual([['a↻↻↻', 'b↻↻↻']]))
  await settle()
  // Nobody else has it.
  click('scan-delete')
  // The first press only asks, so the document is still there.
  expect(kept).toHaveLength(1)
  click('scan-delete-sure')
  await vi.waitFor(() => expect(kept).toEqual([]))
  await settle()
  expect(screen.queryByTestId('scan-delete')).toBeNull()
})

test('a note opens its document; one that is gone leads to the list', async () => {
  kept = [{ id: 'sc-1', name: 'Lease', created: '2026-12-20T07:00:00Z', pages: [photo('a')] }]
  const { unmount } = await open('sc-1')
  expect(screen.getByText('حذف المستند')).toBeTruthy()
  // Another one that is being scanned waits.
  click('back')
  // Starts a draft, which must survive while the stored document is opened over it.
  pick(photo('b'))
  click('add-b')
  unmount()
  const again = await open('sc-1')
  expect(screen.getByText('حذف المستند')).toBeTruthy()
  click('back')
  expect(screen.getAllByTestId('scan-page')).toHaveLength(1)
  act(dropDraft)
  again.unmount()
  // No document has this id, so the screen falls back to the list.
  await open('sc-2')
  expect(screen.getByTestId('scan-item').textContent).toContain('Lease')
})

test("pages of the phone's own scanner are kept at once", async () => {
  let answer: () => Promise<{ scannedImages: string[] }> = async () => ({ scannedImages: ['page'] })
  const stop = playWrapper({
    DocumentScanner: {
      isGoogleDocumentScannerModuleAvailable: async () => ({ available: true }),
      scanDocument: () => answer(),
    },
  })
  // Each scanned path is fetched as a file of the same name, so 'page' can be recognised among the
  // kept pages.
  vi.stubGlobal('fetch', async (path: string) => ({ blob: async () => photo(path) }))
  await open()
  const scan = async (button: string) => {
    act(() => screen.getByText(button).click())
    await settle()
    await settle()
  }
  await scan('مسح مستند جديد')
  expect(kept.map(pagesOf)).toEqual([['page']])
  await scan('إضافة صفحات')
  // Still one document: the second scan adds to the draft, which is stored again under its id.
  expect(kept.map(pagesOf)).toEqual([['page', 'page']])

  answer = async () => {
    // A rejection that speaks of cancelling is the user's choice and must show no message, unlike
    // the failure below.
    throw new Error('Scan CANCELED by user')
  }
  await scan('إضافة صفحات')
  expect(screen.queryByTestId('status-message')).toBeNull()
  answer = async () => {
    throw new Error('no such module')
  }
  await scan('إضافة صفحات')
  expect(field('status-message').textContent).toContain('تعذّر فتح الماسح')
  // All of it is on the phone, so nobody is asked.
  click('back')
  expect(screen.queryByTestId('scan-unsaved')).toBeNull()
  stop()
  vi.unstubAllGlobals()
})
