/*
 * Sends requests through the supabase-js client to the test backend and checks that rows, counts,
 * statuses and error codes are those the client knows from PostgREST. A table of parcels and a few
 * functions are created once, and three known rows are put back before each test, so the tests
 * don't depend on each other. The expected ids, counts and sums all follow from those three rows.
 * Two signed-in owners, a client without a user and one with the service key show whose rows a
 * request reaches.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type TestBackend, testBackend } from './testing'

let backend: TestBackend
/**
 * Owns the three parcels, while b is a second owner who has none.
 */
let a: SupabaseClient
let b: SupabaseClient

beforeAll(async () => {
  backend = await testBackend()
  // The policy names no check for writes, so Postgres applies its using condition to new rows as
  // well. The functions run with the rights of the caller, so the policy holds inside them too.
  // The last statement gives the connection its former role back.
  await backend.db.exec(`
    set role deployer;
    create table public.parcels (
      id text primary key default gen_random_uuid()::text,
      owner uuid not null default auth.uid(),
      label text unique,
      weight numeric not null default 1.50 check (weight > 0),
      sent date,
      contents jsonb default '[]'
    );
    alter table public.parcels enable row level security;
    create policy own on public.parcels using (owner = (select auth.uid()));
    grant select, insert, update, delete on public.parcels to anon, authenticated, service_role;

    create function public.weigh(p_label text, p_add numeric default 0) returns numeric language sql as
      $$ select weight + p_add from public.parcels where label = p_label $$;
    create function public.heavier(p_than numeric) returns setof public.parcels language sql as
      $$ select * from public.parcels where weight > p_than $$;
    create function public.heaviest() returns public.parcels language sql as
      $$ select * from public.parcels order by weight desc limit 1 $$;
    create function public.weights() returns table (total numeric) language sql as
      $$ select sum(weight) from public.parcels $$;
    create function public.labels() returns setof text language sql as
      $$ select label from public.parcels order by label $$;
    create function public.refuse(p_reason jsonb) returns void language plpgsql as
      $$ begin if p_reason is not null then raise exception 'parcel:%', p_reason ->> 'code'; end if; end $$;
    reset role`)
  a = await backend.owner()
  b = await backend.owner()
})
afterAll(() => backend.close())

beforeEach(async () => {
  await backend.db.exec('delete from parcels')
  const rows = [
    { id: '1', label: 'a,(b)', weight: 10, sent: '2026-01-31', contents: [{ sku: 'x' }] },
    { id: '2', label: 'عطر "جديد"', weight: 0.1 },
    { id: '3', label: null, weight: 2.25 },
  ]
  // Rows 2 and 3 name fewer columns than row 1. Without this option the client would have the gaps
  // filled with null, while now contents gets its default of an empty list. The owner is named by
  // no row and comes from auth.uid().
  expect(await a.from('parcels').insert(rows, { defaultToNull: false })).toMatchObject({ error: null })
})

const parcels = (client = a) => client.from('parcels')

type Filter = (query: ReturnType<typeof select>) => PromiseLike<{ data: { id: string }[] | null }>
/**
 * Sorted by id, so the ids can be joined into one text and compared.
 */
const select = () => parcels().select('id').order('id')

// The last value joins the ids that must be found, so '13' means rows 1 and 3. Compared as texts,
// '10' would come before '2' and row 1 would be missed. Row 3 has no label, and null is not
// unequal to anything in SQL, so neq finds row 2 alone. In the last case row 1 matches by its
// label and row 3 by weight and id, while row 2 is too light.
test.each<[string, Filter, string]>([
  ['a text with the signs that lists are made of', query => query.in('label', ['a,(b)', 'x']), '1'],
  ['no value to choose from', query => query.in('id', []), ''],
  ['numbers compared as numbers', query => query.gt('weight', 2).lte('weight', 10), '13'],
  ['dates', query => query.gte('sent', '2026-01-31'), '1'],
  ['another value, where empty ones match nothing', query => query.neq('label', 'a,(b)'), '2'],
  ['what is filled', query => query.not('sent', 'is', null), '1'],
  ['part of a text in any case', query => query.ilike('label', 'A%'), '1'],
  ['either of several', query => query.or('label.eq."a,(b)",and(weight.gt.2,id.in.(3,2))'), '13'],
])('filters rows by %s', async (_, filter, ids) => {
  const { data } = await filter(select())
  expect(data?.map(row => row.id).join('')).toBe(ids)
})

test('a range comes with the number of all rows, also without the rows', async () => {
  // By weight the rows are 10, 2.25 and 0.1, so position 1 is row 3. The status is 206 because one
  // row of three is sent.
  const page = await parcels().select('id', { count: 'exact' }).order('weight', { ascending: false }).range(1, 1)
  expect(page).toMatchObject({ status: 206, count: 3, data: [{ id: '3' }] })
  // A head request brings no rows, so the data is null, but still counts the two parcels lighter
  // than 5.
  const counted = await parcels().select('*', { count: 'exact', head: true }).lt('weight', 5)
  expect(counted).toMatchObject({ status: 200, count: 2, data: null })
})

test('at most 1000 rows come in one answer', async () => {
  // Inserted directly, without a signed-in user, so the owner is copied from a row that a already
  // has. With the first three there are 1103 rows, which leaves 103 after the first 1000.
  await backend.db.exec(`insert into parcels (id, owner) select 'x' || n, (select owner from parcels limit 1)
    from generate_series(1, 1100) as n`)
  expect((await parcels().select()).data).toHaveLength(1000)
  expect((await parcels().select().range(1000, 1999)).data).toHaveLength(103)
})

test('a saved row comes back with what the database filled in', async () => {
  // A column left out gets its default, here 1.5 for the weight, but contents was given as null
  // and stays null.
  const { data } = await parcels().insert({ label: 'new', contents: null }).select().single()
  expect(data).toMatchObject({ id: expect.stringMatching(/^[\w-]{36}$/), weight: 1.5, sent: null, contents: null })
})

test('an update changes the chosen rows and nothing without a choice', async () => {
  expect(await parcels().update({ sent: null, weight: 3 }).eq('id', '1').select('id, weight, sent')).toMatchObject({
    data: [{ id: '1', weight: 3, sent: null }],
  })
  // A filter that finds nothing is a success, unlike a missing filter, which is refused below.
  expect(await parcels().update({ weight: 5 }).eq('id', 'none')).toMatchObject({ error: null, status: 204 })
  expect(await parcels().update({}).eq('id', '1')).toMatchObject({ error: null, status: 204 })
  expect(await parcels().update({ weight: 5 })).toMatchObject({ error: { code: '21000' } })
  expect(await parcels().delete()).toMatchObject({ error: { code: '21000' } })
  // No row weighs 5, so the refused update changed nothing before it failed.
  expect((await select().eq('weight', 5)).data).toEqual([])
})

test('an upsert changes only what it names, by the key or by another unique column', async () => {
  await parcels().upsert({ id: '1', weight: 4 })
  // Finds row 1 by its label, although no id is given. The weight isn't named, so it stays 4 and
  // does not fall back to the default of 1.5.
  await parcels().upsert({ label: 'a,(b)', sent: '2026-02-01' }, { onConflict: 'label' })
  // The id is taken, so the whole row is passed over and 99 is not stored.
  await parcels().upsert({ id: '1', weight: 99 }, { ignoreDuplicates: true })
  expect((await parcels().select().eq('id', '1').single()).data).toMatchObject({
    label: 'a,(b)',
    weight: 4,
    sent: '2026-02-01',
    contents: [{ sku: 'x' }],
  })
})

test('who asks for one row gets one, or a refusal that undoes the write', async () => {
  expect(await parcels().select('id').eq('id', '2').single()).toMatchObject({ data: { id: '2' } })
  expect(await parcels().select('id').eq('id', 'none').maybeSingle()).toMatchObject({ data: null, error: null })
  // The delete finds two rows where one was asked for. The answer is a 406 and the delete is
  // rolled back, so three rows are left.
  const two = await parcels().delete().in('id', ['1', '2']).select().single()
  expect(two).toMatchObject({ status: 406, error: { code: 'PGRST116', details: 'The result contains 2 rows' } })
  expect((await select()).data).toHaveLength(3)
})

test('row-level security decides for whoever asks', async () => {
  // Rows of others are left out of a read without an error. The service key is not bound by the
  // policy and sees all three.
  expect((await parcels(b).select()).data).toEqual([])
  expect((await parcels(backend.client()).select()).data).toEqual([])
  expect((await parcels(backend.client(backend.serviceKey)).select()).data).toHaveLength(3)
  expect((await parcels(b).delete().eq('id', '1').select()).data).toEqual([])
  // The key is taken by a row that b can't see, so the upsert is an error and not a silent miss.
  // The same code comes as 403 for a signed-in user and as 401 for one without a session.
  expect(await parcels(b).upsert({ id: '1', weight: 1 })).toMatchObject({ status: 403, error: { code: '42501' } })
  expect(await parcels(backend.client()).insert({ id: '9' })).toMatchObject({ status: 401, error: { code: '42501' } })
})

test.each([
  ['a value with a default left out', 'weigh', { p_label: 'a,(b)' }, 10],
  ['all values', 'weigh', { p_add: 0.2, p_label: 'عطر "جديد"' }, 0.3],
  ['nothing found', 'weigh', { p_label: 'none' }, null],
  ['a list of rows', 'heavier', { p_than: 9 }, [expect.objectContaining({ id: '1' })]],
  ['one row', 'heaviest', {}, expect.objectContaining({ id: '1' })],
  ['named columns', 'weights', {}, [{ total: 12.35 }]],
  ['a list of texts', 'labels', {}, ['a,(b)', 'عطر "جديد"', null]],
  ['nothing to tell', 'refuse', { p_reason: null }, null],
])('a procedure gives %s', async (_, name, args, expected) => {
  expect(await a.rpc(name, args)).toMatchObject({ error: null, data: expected })
})

// The requests are wrapped in functions because this table is built before beforeAll has set a.
// Codes with PGRST come from the layer over the database, the others are Postgres's own. A missing
// column shows both: reading it gives 42703, filling it PGRST204.
test.each<[string, () => PromiseLike<{ status: number; error: unknown }>, number, string]>([
  ['a missing table', () => a.from('nothing').select(), 404, 'PGRST205'],
  ['a table of another schema', () => a.schema('auth').from('users').select(), 404, 'PGRST205'],
  ['a missing column', () => parcels().select('id, nothing'), 400, '42703'],
  ['a missing column to fill', () => parcels().insert({ nothing: 1 }), 400, 'PGRST204'],
  ['a missing procedure', () => a.rpc('nothing'), 404, 'PGRST202'],
  ['a procedure by other arguments', () => a.rpc('weigh', { label: 'x' }), 404, 'PGRST202'],
  ["a procedure's own refusal", () => a.rpc('refuse', { p_reason: { code: 'late' } }), 400, 'P0001'],
  ['a key that is taken', () => parcels().insert({ id: '1' }), 409, '23505'],
  ['a value that does not fit', () => parcels().select().eq('weight', 'heavy'), 400, '22P02'],
  ['a range behind the end', () => parcels().select('*', { count: 'exact' }).range(9, 10), 416, 'PGRST103'],
])('%s is refused in the words of the hosted service', async (_, ask, status, code) => {
  expect(await ask()).toMatchObject({ status, error: { code } })
})

// Nothing is told to reload between the change and the next request, so a list of columns kept
// from before would fail here. It is checked both ways, for a column that appears and for one that
// goes.
test('a change of the schema is seen by the next request', async () => {
  expect(await parcels().insert({ colour: 'red' })).toMatchObject({ error: { code: 'PGRST204' } })
  await backend.db.exec('alter table parcels add colour text')
  expect(await parcels().insert({ colour: 'red' })).toMatchObject({ error: null })
  await backend.db.exec('alter table parcels drop colour')
  expect(await parcels().select('colour')).toMatchObject({ error: { code: '42703' } })
})
