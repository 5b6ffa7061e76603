import { expect, test } from 'vitest'
import { testDatabase } from '../../../backend/testing'
import { SECTORS } from '../../../src/industries/frame/sectors'

test('pages offer changes to those from whom the server takes them', async () => {
  const db = await testDatabase()
  for (const [sector, { editors }] of Object.entries(SECTORS)) {
    const { rows } = await db.query('select app.sector_editors($1) as editors', [sector])
    expect(rows, sector).toEqual([{ editors: editors.map(department => `approve:${department}`) }])
  }
  await db.close()
})
