import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import type { Shipment } from '../../../src/foundation/backend/schema'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('many who move a shipment and tick its documents at the same moment lose nothing of each other', async () => {
  const owner = await newOwner(db)
  await owner.query('select save_shipment($1)', [{ id: owner.id, number: 'SHP-0001', direction: 'export' }])

  const documents = ['commercial_invoice', 'packing_list', 'bill_of_lading', 'certificate_of_origin']
  const moves = ['in_transit', 'at_port', 'in_transit', 'at_port', 'in_transit', 'at_port']
  await Promise.allSettled([
    ...documents.map(key => owner.query('select tick_shipment_document($1, $2, true)', [owner.id, key])),
    ...moves.map((status, at) => owner.query("select advance_shipment($1, $2, '', $3)", [owner.id, status, `${at}`])),
  ])
  const [{ docs, events, status }] = await owner.query<Shipment>('select * from shipments')
  expect(Object.keys(docs).sort()).toEqual(documents.toSorted())
  expect(status).toBe('at_port')
  expect(events.filter(event => event.status === 'at_port')).toHaveLength(1)
  expect(events.filter(event => event.status === 'in_transit').length).toBeLessThan(2)
})
