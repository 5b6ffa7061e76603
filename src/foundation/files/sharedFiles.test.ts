import { expect, test } from 'vitest'
import {
  checkSharedFile,
  isTenantSharedPath,
  safeFileName,
  sharedFileKind,
  sharedFilePath,
  tenantSharedPaths,
} from './sharedFiles'

test.each([
  ['Annual Report 2026.PDF', 'Annual-Report-2026.pdf', 'Annual-Report-2026.pdf'],
  ['تقرير شهري.docx', 'تقرير-شهري.docx', 'file.docx'],
  ['عقد 2026 محدث.pdf', 'عقد-2026-محدث.pdf', '2026.pdf'],
  ['café menu.jpg', 'cafe-menu.jpg', 'cafe-menu.jpg'],
  ['archive.tar.gz', 'archive-tar.gz', 'archive-tar.gz'],
  ['notes.backup', 'notes-backup', 'notes-backup'],
  ['...', 'file', 'file'],
  ['../../t2/x.png', 't2-x.png', 't2-x.png'],
])('%s is safe as %s, and stored as %s', (name, safe, stored) => {
  expect(safeFileName(name)).toBe(safe)
  expect(sharedFilePath('t1', 'hr-regulations', '42', name)).toBe(`t1/hr-regulations/42-${stored}`)
})

test('no path leaves the areas or the company', () => {
  expect(() => sharedFilePath('', 'invoices', '1', 'a.pdf')).toThrow('bad area: invoices')
  expect(() => sharedFilePath(null, 'decisions', '1', 'a.pdf')).toThrow('no tenant')
  const paths = ['t1/announcements/5-a.pdf', 't2/announcements/5-a.pdf', 't1/../t2/x.pdf', 't10/a.pdf', null]
  expect(tenantSharedPaths('t1', paths)).toEqual([paths[0]])
  expect(tenantSharedPaths('t1', null)).toEqual([])
  expect(isTenantSharedPath('', '/announcements/5-a.pdf')).toBe(false)
})

const PDF = 'application/pdf'
const MEGABYTE = 1024 * 1024

test.each<[string, string, number, 'image' | 'doc', string | undefined]>([
  ['photo.PNG', 'image/png', 5 * MEGABYTE, 'image', undefined],
  ['photo.png', 'image/png', 5 * MEGABYTE + 1, 'image', 'size'],
  ['paper.pdf', PDF, 10 * MEGABYTE, 'doc', undefined],
  ['photo.jpg', 'image/png', 9, 'image', 'type'],
  ['paper.pdf', PDF, 9, 'image', 'type'],
  ['page.html', 'text/html', 9, 'doc', 'type'],
  ['paper.pdf', PDF, 0, 'doc', 'empty'],
])('%s of type %s with %i bytes as %s: %s', (name, type, size, kind, error) => {
  const file = new File([new Uint8Array(size)], name, { type })
  expect(checkSharedFile(file, kind)).toEqual(error ? { ok: false, error } : { ok: true })
})

test('what shows a file follows from its type, else from its name', () => {
  expect(checkSharedFile(null)).toEqual({ ok: false, error: 'no_file' })
  expect([sharedFileKind('image/webp'), sharedFileKind('', 'a.PDF'), sharedFileKind(null, 'a.docx')]).toEqual([
    'image',
    'pdf',
    'doc',
  ])
})
