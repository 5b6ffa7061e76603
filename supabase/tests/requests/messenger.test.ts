/*
 * Exercises the company chat: writing to chat_messages, reading a room with chat_room and learning
 * of new messages with team_news. Small helpers wrap these three for any caller, and each test
 * founds a company of its own. Where several employees share the owner's login, the caller's
 * x-employee header and an accepted PIN in the current session together decide who is acting.
 * Direct rooms are named after the ids of their two people, department rooms after the department.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

const refused = { code: '42501' }

/**
 * The sender's id and name are what the page claims. The returned row shows what was stored, which
 * may differ from both.
 */
const write = (by: User, channel: string, sender = 'owner') =>
  by.query<{ id: string; sender_id: string; sender_name: string }>(
    `insert into chat_messages (channel, sender_id, sender_name, body) values ($1, $2, 'Anybody', 'Hi')
     returning id, sender_id, sender_name`,
    [channel, sender],
  )
/**
 * The third argument is the mark of the state already on display. The answer is null if the room
 * is still in that state, otherwise the messages with a new mark.
 */
const open = async (by: User, room: string, shown = '') =>
  (
    await by.query<{ room: { mark: string; messages: { id: string }[] } | null }>('select chat_room($1, $2) as room', [
      room,
      shown,
    ])
  )[0].room
/**
 * Gives the names of the channels with something new, which are the keys of 'written'. The rooms
 * passed are those the caller asks about.
 */
const news = async (by: User, rooms: string[] = []) =>
  Object.keys((await by.query<{ written: object }>("select team_news($1) -> 'written' as written", [rooms]))[0].written)

/** A company with employees of these names. */
async function companyOf(...names: string[]) {
  const owner = await newOwner(db)
  const ids = names.map(name => `${name}-${randomUUID()}`)
  for (const [place, id] of ids.entries()) {
    await owner.query("insert into employees (id, name, login_pin) values ($1, $2, '1234')", [id, names[place]])
  }
  return { owner, ids }
}
/**
 * Sorting makes one room of either order, so roomOf(a, b) and roomOf(b, a) name the same channel.
 */
const roomOf = (...people: string[]) => `dm:${people.sort().join('|')}`

test('who works at a shared screen writes and reads as himself, whatever the page says', async () => {
  const { owner, ids } = await companyOf('Sara', 'Omar')
  const [sara, omar] = ids
  // Names the employee in the header first and then gives his PIN under it. Without an id the
  // header is dropped and the login is nobody in particular.
  const atScreen = async (id?: string) => {
    owner.caller.headers = id ? { 'x-employee': id } : undefined
    if (id) await owner.query("select staff_gate_verify_pin($1, '1234')", [id])
  }
  const room = roomOf(sara, omar)
  await atScreen(sara)
  // Omar's id was claimed, but the message is stored under Sara, whose PIN was given.
  expect(await write(owner, room, omar)).toMatchObject([{ sender_id: sara, sender_name: 'Sara' }])
  // One's own message is no news to oneself.
  expect(await news(owner)).toEqual([])

  await atScreen(omar)
  expect([await news(owner), (await open(owner, room))?.messages.length]).toEqual([[room], 1])
  await expect(owner.query('delete from chat_messages')).rejects.toMatchObject(refused)

  await atScreen()
  expect([await news(owner), (await open(owner, room))?.messages]).toEqual([[], []])
  await expect(write(owner, room, omar)).rejects.toMatchObject(refused)

  // The session is a new one, in which nobody gave a PIN.
  await atScreen(omar)
  // Omar gave his PIN in the old session, so under the new id the room reads as empty and writing
  // demands the PIN again.
  owner.caller.claims.session_id = randomUUID()
  expect(await open(owner, room)).toMatchObject({ messages: [] })
  await expect(write(owner, room, omar)).rejects.toThrow('gate_again')
})

test('an open room is sent again only after something changed in it', async () => {
  const { owner } = await companyOf()
  const staff = await newStaff(db, owner, { staff_id: randomUUID(), permissions: { views: ['sales'] } })
  const first = await open(staff, 'dept:sales')
  expect(first?.messages).toEqual([])
  const [{ id }] = await write(owner, 'dept:sales')
  const second = await open(staff, 'dept:sales', first?.mark)
  expect(second?.messages).toMatchObject([{ id }])
  expect(await open(staff, 'dept:sales', second?.mark)).toBeNull()
  await owner.query('delete from chat_messages where id = $1', [id])
  // With the only message deleted the room equals its first state, mark included. A deletion is
  // thus noticed as a change just like a new message.
  expect(await open(staff, 'dept:sales', second?.mark)).toEqual(first)

  await owner.query(
    `insert into chat_messages (channel, sender_id, sender_name, body)
     select 'dept:sales', 'owner', '', 'Message ' || place from generate_series(1, 120) as place`,
  )
  // Of the 120 messages a room hands out 100.
  expect((await open(staff, 'dept:sales'))?.messages).toHaveLength(100)
})

test('nobody learns of rooms that are not his, or of another company', async () => {
  const { owner } = await companyOf()
  const [sara, omar] = [randomUUID(), randomUUID()]
  const seller = await newStaff(db, owner, { staff_id: sara, permissions: { views: ['sales'] } })
  const stranger = await newOwner(db)
  const private_room = roomOf(omar, 'owner')
  for (const room of [private_room, 'dept:hr', 'dept:sales', roomOf(sara, 'owner')]) await write(owner, room)

  const asked = ['dept:hr', 'dept:sales', private_room]
  // The room with the owner comes although it wasn't asked for, because Sara is one of its two
  // people. Asking for dept:hr or for Omar's room brings nothing.
  expect((await news(seller, asked)).sort()).toEqual(['dept:sales', roomOf(sara, 'owner')].sort())
  expect(await news(stranger, asked)).toEqual([])
  for (const room of [private_room, 'dept:hr']) {
    // Reading a foreign room gives an empty one and no error, while writing to it is refused.
    expect((await open(seller, room))?.messages).toEqual([])
    await expect(write(seller, room, sara)).rejects.toMatchObject(refused)
  }
  expect((await open(stranger, 'dept:sales'))?.messages).toEqual([])
  // None of these is a valid channel: one lacks a prefix, and the direct rooms have one person or
  // three in place of two.
  for (const room of ['owner', 'dm:owner', `dm:owner|${sara}|${omar}`]) {
    await expect(write(owner, room)).rejects.toThrow()
  }
})
