import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../../../backend/testing'
import { newImageElement } from '../../../src/foundation/ads/starters'
import { uploadAdImage } from '../../../src/foundation/ads/upload'
import { addDays, todayISO } from '../../../src/foundation/text/dates'

let backend: TestBackend
let operator: SupabaseClient

beforeAll(async () => {
  backend = await testBackend()
  operator = await backend.owner()
  const { data } = await operator.auth.getUser()
  await backend.db.query(`insert into public.platform_owners (user_id, role) values ($1, 'primary')`, [data.user!.id])
})
afterAll(() => backend.close())

test('a visitor gets the ads that a placement shows today, in order, and nothing more of them', async () => {
  const today = todayISO()
  const ad = (id: string, more: object) => ({
    id,
    placement: 'login',
    title: `secret plan ${id}`,
    active: true,
    starts_on: null,
    ends_on: null,
    link_kind: null,
    link_value: null,
    design: {},
    sort: 0,
    ...more,
  })
  const { error } = await operator
    .from('ads')
    .insert([
      ad('second', { sort: 2, starts_on: today, ends_on: today }),
      ad('first', { sort: 1, link_kind: 'url', link_value: 'https://a.example', design: { dur: 9 } }),
      ad('hidden', { active: false }),
      ad('over', { ends_on: addDays(-1) }),
      ad('to come', { starts_on: addDays(1) }),
      ad('elsewhere', { placement: 'guide' }),
    ])
  expect(error).toBeNull()

  const visitor = backend.client()
  expect((await visitor.rpc('public_ads', { p_placement: 'login' })).data).toEqual([
    { id: 'first', link_kind: 'url', link_value: 'https://a.example', design: { dur: 9 } },
    { id: 'second', link_kind: null, link_value: null, design: {} },
  ])
  expect((await visitor.rpc('public_ads', { p_placement: 'nowhere' })).data).toEqual([])
  expect((await visitor.from('ads').select()).error).toMatchObject({ code: '42501' })
})

test('pictures of ads come from the operators alone and are open to everybody', async () => {
  const picture = new File(['picture'], 'إعلان.png', { type: 'image/png' })
  const address = await uploadAdImage(operator, picture)
  expect(await (await fetch(address)).text()).toBe('picture')
  expect(newImageElement(address)).toMatchObject({ src: address })
  await expect(uploadAdImage(await backend.owner(), picture)).rejects.toMatchObject({ statusCode: '403' })
})
