import { expect, test } from 'vitest'
import { testDatabase } from '../../../backend/testing'
import { APPROVAL_DEPARTMENTS } from '../../../src/foundation/access/permissions'
import { tabsOf } from '../../../src/foundation/access/tabs'
import { SECTORS, type SectorKey } from '../../../src/industries/frame/sectors'

test('pages offer changes to those from whom the server takes them', async () => {
  const db = await testDatabase()
  for (const sector of Object.keys(SECTORS) as SectorKey[]) {
    const { rows } = await db.query('select app.sector_editors($1) as editors', [sector])
    const taken = new Set(tabsOf(sector).flatMap(({ takes = [] }) => takes))
    const editors = [...taken].flatMap(one => (one === 'any' ? APPROVAL_DEPARTMENTS : one))
    expect(rows, sector).toEqual([{ editors: editors.map(department => `approve:${department}`) }])
  }
  await db.close()
})
