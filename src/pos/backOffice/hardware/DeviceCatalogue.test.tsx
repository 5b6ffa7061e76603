import { screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../../tests/screen'
import { DeviceCatalogue } from './DeviceCatalogue'

const answers: Record<string, object[] | null> = {}
vi.mock('../../../foundation/backend/client', () => ({
  supabase: {
    from(table: string) {
      const query = { select: () => query, order: () => query, throwOnError: async () => read(table) }
      return query
    },
  },
}))
function read(table: string) {
  if (!answers[table]) throw new Error('Refused')
  return { data: answers[table] }
}

const source = { exists: true, loading: false, connected: true, rows: [] as object[] }
const tables = { pos_registers: source, pos_register_devices: source }
const insertRow = vi.fn()
const deleteRow = vi.fn()
vi.mock('../../../foundation/backend/useOptionalTenantTable', () => ({
  useOptionalTenantTable: (table: keyof typeof tables) => ({ ...tables[table], insertRow, deleteRow }),
}))

beforeEach(() => {
  vi.clearAllMocks()
  insertRow.mockResolvedValue({})
  answers.pos_device_profiles = [
    ...[{ code: 'tm', kind: 'receipt_printer', brand: 'Epson', model: 'T20', connection: ['USB', 'Ethernet'] }],
    ...[{ code: 'ds', kind: 'barcode_scanner', brand: 'Zebra', model: 'DS', connection: [] }],
  ].map(profile => ({ ...profile, verified_level: 'catalogue', note: '80 mm' }))
  answers.pos_payment_providers = [
    { code: 'gd', name_ar: 'جيديا', name_en: 'Geidea', kind: 'Terminal', verified_level: 'listed', sort: 1 },
  ]
  tables.pos_registers = {
    ...source,
    rows: [
      { id: 'old', code: 'POS00', name: 'Old', active: false },
      { id: 'r1', code: 'POS01', name: 'Front' },
      { id: 'r2', code: 'POS02', name: 'Back' },
    ],
  }
  tables.pos_register_devices = {
    ...source,
    rows: [
      { id: 'd1', register_id: 'r1', kind: 'payment_provider', provider_code: 'gd', terminal_id: 'T-9' },
      { id: 'd2', register_id: 'r2', kind: 'receipt_printer', profile_code: 'gone', terminal_id: null },
    ],
  }
})

const options = (testId: string) => [...field(testId).querySelectorAll('option')].map(({ textContent }) => textContent)
const plain = (texts: (string | null)[]) => texts.map(text => text?.replace(/[\u2066-\u2069]/g, ''))
const attached = () => screen.queryAllByTestId('devcat-row').map(row => row.textContent)

test('a device of the catalogue is attached to a register, and what was refused can be tried again', async () => {
  show(<DeviceCatalogue canManage />)
  await waitFor(() => expect(options('devcat-pick').length).toBe(2))
  expect(plain(options('devcat-reg'))).toEqual(['POS01 · Front', 'POS02 · Back'])
  expect(plain(options('devcat-pick'))).toEqual(['Choose from catalogue', 'Epson T20 (USB/Ethernet)'])
  expect(attached()).toEqual(['Payment provider Geidea · T-9'])

  type('devcat-pick', 'tm')
  expect(plain([field('devcat-level').textContent])).toEqual(['Common model: confirm with vendor — 80 mm'])
  type('devcat-kind', 'payment_provider')
  expect(field('devcat-add').disabled).toBe(true)
  type('devcat-reg', 'r2')
  expect(attached()).toEqual(['Receipt printer gone'])
  type('devcat-pick', 'gd')
  type('devcat-terminal', ' 77 ')

  insertRow.mockResolvedValueOnce(null)
  click('devcat-add')
  expect(insertRow).toHaveBeenLastCalledWith({
    ...{ register_id: 'r2', kind: 'payment_provider', provider_code: 'gd', terminal_id: '77' },
  })
  await waitFor(() => expect(field('devcat-add').disabled).toBe(false))
  expect(field('devcat-terminal').value).toBe(' 77 ')
  click('devcat-add')
  await waitFor(() => expect([field('devcat-pick').value, field('devcat-terminal').value]).toEqual(['', '']))
  screen.getByLabelText('Remove').click()
  expect(deleteRow).toHaveBeenCalledWith('d2')
})

test('who manages no registers changes nothing', async () => {
  show(<DeviceCatalogue canManage={false} />)
  await waitFor(() => expect(options('devcat-pick').length).toBe(2))
  type('devcat-pick', 'tm')
  expect([field('devcat-add').disabled, screen.queryByLabelText('Remove')]).toEqual([true, null])
})

test('without the catalogue what is attached shows all the same, without the tables nothing', async () => {
  answers.pos_payment_providers = null
  const { unmount } = show(<DeviceCatalogue canManage />)
  await screen.findByTestId('devcat-load-error')
  expect([options('devcat-pick').length, attached()]).toEqual([1, ['Payment provider gd · T-9']])
  unmount()
  tables.pos_register_devices.exists = false
  show(<DeviceCatalogue canManage />)
  expect([screen.queryByTestId('devcat-missing') !== null, screen.queryByTestId('devcat-panel')]).toEqual([true, null])
})
