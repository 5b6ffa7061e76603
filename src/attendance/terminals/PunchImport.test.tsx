/*
 * Checks that `PunchImport` answers an unreadable file with one fitting toast and leaves the text
 * pasted before as it was. Both cases use the same content, so only the file's name can make the
 * difference in the reason.
 */
import { fireEvent, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { field, show, type } from '../../../tests/screen'
import type { AttDevice } from '../../foundation/backend/schema'
import { onToast } from '../../foundation/kit/notices/toasts'
import { PunchImport } from './PunchImport'

const gate = { id: 'gate', name: 'Gate', tz_offset_min: 180 } as Partial<AttDevice> as AttDevice

test.each([
  ['log.xls', 'The old .xls format isn’t supported'],
  ['log.xlsx', 'The file couldn’t be read'],
])('a %s that is no workbook is refused in words, and the log that was pasted stays', async (name, reason) => {
  // Collects the messages in order; comparing the whole array means that a second toast would fail
  // the test as well.
  const said: string[] = []
  const leave = onToast(({ message }) => said.push(message))
  show(<PunchImport devices={[gate]} onImported={() => {}} />)
  type('imp-text', '1\t2026-12-01 08:00')
  fireEvent.change(field('imp-file'), { target: { files: [new File(['x'], name)] } })
  await waitFor(() => expect(said).toEqual([expect.stringContaining(reason)]))
  expect(field('imp-text').value).toBe('1\t2026-12-01 08:00')
  leave()
})
