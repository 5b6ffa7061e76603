import { waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, show, type } from '../../../tests/screen'
import { supabase } from '../../foundation/backend/client'
import type { EcomOrderFin } from '../../foundation/backend/schema'
import { CollectForm } from './CollectForm'

test.each([
  ['nothing came back', {}, null, {}],
  ['it was refused at the door, as databases of before take it', { credited: 115 }, '115', {}],
  ['it was paid before it came back', { credited: 115 }, '230', { p_amount: 230 }],
  [
    'nothing was paid, as somebody says too late',
    { credited: 115, paid_amount: 115, cod_collected: true },
    '0',
    { p_amount: 0 },
  ],
  ['some was given back, which the server refuses here', { credited: 115 }, '-230', { p_amount: -230 }],
  ['too little was entered', { credited: 115, paid_amount: 115, cod_collected: true }, '230', { p_amount: 230 }],
])('the cash of a carrier, where %s', async (_, changes, typed, sent) => {
  const rpc = vi.spyOn(supabase, 'rpc').mockReturnValue(Promise.resolve({ data: { ok: true }, error: null }) as never)
  const money = { order_id: 'o', total: 230, credited: 0, paid_amount: 0, refunded_amount: 0, ...changes }
  const take = async <Answer,>(step: Promise<Answer>) => step
  show(
    <CollectForm money={money as EcomOrderFin} carrier="Aramex" setCarrier={vi.fn()} take={take} onClose={vi.fn()} />,
  )
  if (typed) type('eco-collected', typed)
  click('eco-collect-save')
  await waitFor(() => expect(rpc).toHaveBeenCalled())
  expect(rpc.mock.lastCall).toEqual(['ecom_cod_collected', { p_order: 'o', p_carrier: 'Aramex', ...sent }])
  rpc.mockRestore()
})
