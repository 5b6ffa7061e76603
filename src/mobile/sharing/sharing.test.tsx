import { act, screen } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { Plugins } from '../native/bridge'
import { playWrapper } from '../native/falseWrapper'
import { ScanExportPanel } from './ScanExportPanel'
import { imageFiles, safeFileName } from './scanFiles'
import { normalizeWhatsAppNumber, recentNumbers, rememberNumber } from './whatsAppNumbers'

vi.mock('./scanFiles', async original => ({
  ...(await original<object>()),
  pdfFiles: async () => [{ name: 'عقد.pdf', blob: new Blob(['%PDF'], { type: 'application/pdf' }) }],
}))

test.each([
  ['0551234567', '966551234567'],
  ['٠٥٥١٢٣٤٥٦٧', '966551234567'],
  ['551234567', '966551234567'],
  ['+966 55 123 4567', '966551234567'],
  ['00966551234567', '966551234567'],
  ['+44 20 7946 0958', '442079460958'],
  ['12345', null],
  ['0123456789', null],
  ['1234567890123456', null],
  ['', null],
])('%j is WhatsApp number %j', (typed, number) => {
  expect(normalizeWhatsAppNumber(typed)).toBe(number)
})

test('the last five numbers are remembered, the latest first', () => {
  for (const number of ['1', '2', '3', '4', '5', '2', '6']) rememberNumber(number)
  expect(recentNumbers()).toEqual(['6', '2', '5', '4', '3'])
  localStorage.setItem('navo-wa-recent', '{"a":1}')
  expect(recentNumbers()).toEqual([])
})

test('files are named as every system allows', async () => {
  expect(safeFileName('')).toBe('scan')
  expect(safeFileName('x'.repeat(99))).toHaveLength(60)
  const files = await imageFiles({ name: 'عقد: إيجار/2025', pages: [new Blob(), new Blob()] })
  expect(files.map(({ name }) => name)).toEqual(['عقد- إيجار-2025-1.jpg', 'عقد- إيجار-2025-2.jpg'])
})

describe('from the Android app', () => {
  /** What the phone was asked to do. */
  let steps: string[]
  let stop: () => void
  /** The steps that the phone refuses. */
  let refuses: string[]
  /** Whether the employee chooses no app to share with. */
  let isClosed: boolean

  beforeEach(() => {
    ;[steps, refuses, isClosed] = [[], [], false]
    localStorage.clear()
    const step = (name: string, what: string) => {
      steps.push(`${name} ${what}`)
      if (refuses.includes(name)) throw new Error(name)
    }
    const plugins: Partial<Plugins> = {
      Filesystem: {
        async writeFile({ path, directory, data }) {
          step(directory, `${path} ${atob(data)}`)
          return { uri: `file:///${path}` }
        },
      },
      Share: {
        async share({ files }) {
          step('Share', files.join())
          if (isClosed) throw new Error('Share canceled')
        },
      },
      WhatsAppShare: {
        async send({ number, paths, mime }) {
          step('WhatsApp', `${number} ${paths} ${mime}`)
          return { opened: true }
        },
      },
    }
    stop = playWrapper(plugins)
  })
  afterEach(() => stop())

  const said = vi.fn()
  const open = () =>
    show(<ScanExportPanel document={{ name: 'عقد', pages: [] }} busy={false} setBusy={() => {}} setMessage={said} />)
  async function press(name: string) {
    act(() => screen.getByText(name).click())
    await vi.waitFor(() => expect(said.mock.lastCall?.[0]).not.toBeNull())
    return said.mock.lastCall?.[0]
  }

  test('a document goes to the number that was typed, and to no other', async () => {
    open()
    type('whatsapp-number', '12345')
    click('whatsapp-pdf')
    expect(said).toHaveBeenLastCalledWith({ ok: false, text: expect.stringContaining('اكتب رقم واتساب صحيحًا') })
    expect([steps, recentNumbers()]).toEqual([[], []])

    type('whatsapp-number', '0551234567')
    click('whatsapp-pdf')
    await vi.waitFor(() => expect(said).toHaveBeenLastCalledWith({ ok: true, text: expect.stringContaining('فُتحت') }))
    expect(steps).toEqual(['CACHE scans/عقد.pdf %PDF', 'WhatsApp 966551234567 file:///scans/عقد.pdf application/pdf'])
    expect(field('whatsapp-number').value).toBe('0551234567')
  })

  test('without WhatsApp the employee chooses another app', async () => {
    refuses = ['WhatsApp']
    open()
    type('whatsapp-number', '0551234567')
    click('whatsapp-pdf')
    await vi.waitFor(() => expect(steps).toContain('Share file:///scans/عقد.pdf'))
  })

  test('whoever closes the choice of apps is told of no failure', async () => {
    isClosed = true
    open()
    said.mockClear()
    click('export-pdf')
    await vi.waitFor(() => expect(steps).toContain('Share file:///scans/عقد.pdf'))
    await act(async () => {})
    expect(said.mock.calls).toEqual([[null]])
    refuses = ['Share']
    click('export-pdf')
    await vi.waitFor(() => expect(said).toHaveBeenLastCalledWith({ ok: false, text: 'تعذّر إنشاء الملف.' }))
  })

  test('nothing is called saved that the phone refuses', async () => {
    open()
    expect(await press('حفظ PDF في الهاتف')).toEqual({ ok: true, text: 'حُفظ PDF في الهاتف: المستندات ← NAVO' })
    refuses = ['DOCUMENTS']
    expect(await press('حفظ PDF في الهاتف')).toMatchObject({ ok: false, text: expect.stringContaining('منع أندرويد') })
  })
})
