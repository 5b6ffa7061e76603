import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../../../backend/testing'
import { newImageElement } from '../../../src/foundation/ads/starters'
import { addDays, todayISO } from '../../../src/foundation/text/dates'
import { uploadAdImage } from '../../../src/owner/ads/upload'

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
  const picture = new File(['GIF89a'], 'إعلان.gif', { type: 'image/gif' })
  const address = await uploadAdImage(operator, picture)
  expect(await (await fetch(address)).text()).toBe('GIF89a')
  expect(newImageElement(address)).toMatchObject({ src: address })
  await expect(uploadAdImage(await backend.owner(), picture)).rejects.toMatchObject({ statusCode: '403' })
})

test('the public offer shows to visitors until its last day has passed in Riyadh, and only while it is published', async () => {
  const visitor = backend.client()
  const publish = (offer: object) =>
    operator
      .from('platform_settings')
      .upsert({ id: 'main', ...offer })
      .throwOnError()
  const shown = async () => (await visitor.rpc('public_offer').throwOnError()).data
  expect(await shown()).toEqual([])

  await publish({ offer_active: true, offer_title_ar: 'عرض اليوم الوطني', offer_until: todayISO(), vat_percent: 15 })
  expect(await shown()).toEqual([
    { title_ar: 'عرض اليوم الوطني', title_en: null, body_ar: null, body_en: null, until: todayISO() },
  ])
  await publish({ offer_until: addDays(-1) })
  expect(await shown()).toEqual([])
  await publish({ offer_until: null })
  expect(await shown()).toHaveLength(1)
  await publish({ offer_active: false, support_phone: '+966112345678' })
  expect(await shown()).toEqual([])

  // What isn't published yet is nobody else's, unlike the ways to reach the operator.
  const company = await backend.owner()
  expect((await company.from('platform_settings').select().throwOnError()).data).toEqual([])
  expect((await company.rpc('platform_contacts').throwOnError()).data).toEqual([
    { support_phone: '+966112345678', support_email: null, publisher_info: null },
  ])
})

test('what is offered comes from the operators alone, and leads nowhere but to https', async () => {
  const card = (id: string, more: object = {}) => ({
    id,
    title_ar: id,
    style: {},
    link_kind: 'none',
    active: true,
    ...more,
  })
  await operator
    .from('offer_cards')
    .insert([card('a', { sort: 0 }), card('b', { sort: 1 }), card('hidden', { sort: 2, active: false })])
    .throwOnError()
  for (const [wrong, constraint] of [
    [{ link_kind: 'url', link_value: 'javascript:alert(1)' }, 'offer_cards_link_check'],
    [{ price: -1 }, 'offer_cards_price_check'],
    [{ height: 100 }, 'offer_cards_height_check'],
    [{ style: { els: Array.from({ length: 9000 }, () => Math.random()) } }, 'offer_cards_style_size'],
  ] as const) {
    expect((await operator.from('offer_cards').insert(card('c', wrong))).error?.message).toContain(constraint)
  }
  const ad = { placement: 'login', title: 't', design: {}, link_kind: 'url', link_value: 'http://a.example' }
  expect((await operator.from('ads').insert(ad)).error?.message).toContain('ads_link_check')

  const company = await backend.owner()
  const refused = { code: '42501' }
  expect((await company.from('offer_cards').select('id').order('sort')).data).toEqual([{ id: 'a' }, { id: 'b' }])
  expect((await company.from('offer_cards').insert(card('mine'))).error).toMatchObject(refused)
  expect((await company.from('offer_cards').update({ price: 0 }).eq('id', 'a')).error).toMatchObject(refused)
  expect((await company.from('offer_cards').delete().eq('id', 'a')).error).toMatchObject(refused)
  expect((await company.rpc('arrange_offer_cards', { p_ids: ['b', 'a'] })).error).toMatchObject(refused)
  expect((await company.rpc('arrange_ads', { p_ids: ['second', 'first'] })).error).toMatchObject(refused)
  expect((await company.from('ads').insert({ ...ad, link_kind: 'none' })).error).toMatchObject(refused)
  const offer = { id: 'main', offer_active: true, offer_title_en: 'Free for ever' }
  expect((await company.from('platform_settings').upsert(offer)).error).toMatchObject(refused)
  expect((await backend.client().from('offer_cards').select()).error).toMatchObject(refused)

  await operator.rpc('arrange_offer_cards', { p_ids: ['hidden', 'b', 'a'] }).throwOnError()
  const { data } = await operator.from('offer_cards').select('id, sort').order('sort')
  expect(data).toEqual([
    { id: 'hidden', sort: 0 },
    { id: 'b', sort: 1 },
    { id: 'a', sort: 2 },
  ])

  const more = Array.from({ length: 6 }, (_, at) => card(`more ${at}`))
  await operator.from('offer_cards').insert(more).throwOnError()
  expect((await operator.from('offer_cards').insert(card('tenth'))).error?.message).toContain('max_cards')
  await operator
    .from('offer_cards')
    .upsert(card('a', { price: 5 }))
    .throwOnError()
})
