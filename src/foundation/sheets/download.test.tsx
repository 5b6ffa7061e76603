/*
 * Runs whole downloads without a browser's save dialog: the blob and the file name are caught at
 * the click, and the workbook is read back with the import code, so writer and reader are tested
 * against each other.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { downloadXlsx } from './excel'
import { aoaToObjects, readFirstSheet } from './readFirstSheet'
import { downloadWorkbook } from './styledWorkbook'

afterEach(() => vi.restoreAllMocks())

/** The file that a download hands to the user. */
async function downloaded(download: () => Promise<void>): Promise<File> {
  let content: Blob | undefined
  let name = ''
  URL.createObjectURL = blob => {
    if (blob instanceof Blob) content = blob
    return 'blob:file'
  }
  URL.revokeObjectURL = () => {}
  // Has to be a function of its own, not an arrow, because `this` is the clicked link that carries
  // the file name.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    name = this.download
  })
  await download()
  return new File(content ? [content] : [], name)
}

test('a template that was downloaded can be filled and read again', async () => {
  const rows = [
    { name: 'Ali', phone: '+966 50 123 4567', pay: 4500.5 },
    { name: '=cmd', phone: null, pay: 0 },
  ]
  // The second sheet repeats a name and has no rows, which covers both the renaming of duplicates
  // and the empty template.
  const file = await downloaded(() => downloadXlsx([{ name: 'Staff', rows }, { name: 'Staff' }], 'staff.xlsx'))
  expect(file.name).toBe('staff.xlsx')
  expect(aoaToObjects(await readFirstSheet(file))).toEqual([
    { name: 'Ali', phone: '+966 50 123 4567', pay: 4500.5 },
    { name: "'=cmd", phone: '', pay: 0 },
  ])
})

test('a workbook without a name is called as its report', async () => {
  const file = await downloaded(() => downloadWorkbook({ title: 'Sales / Q1', lang: 'en' }))
  expect(file.name).toBe('Sales_Q1.xlsx')
  expect(await readFirstSheet(file)).toContainEqual(['Sales / Q1'])
})
