import { NAV_GROUPS, type NavGroup, type ViewKey } from '../access/views'

/** A department's room; people belong to it by the views they may open. */
export interface ChatRoom {
  id: string
  /** Of its name. */
  groupKey: NavGroup['key'] | `nav_${ViewKey}`
  views: readonly string[]
}

interface Person {
  id?: string | null
  isAdmin: boolean
  views: readonly string[]
}

/** One room for each navigation group and extra department; a department named twice has one room. */
export function chatRooms(groups: Pick<NavGroup, 'key' | 'children'>[], extra: ViewKey[] = ['hr']): ChatRoom[] {
  const rooms: ChatRoom[] = [
    ...groups.map(group => ({
      id: `dept:${group.key.replace(/^navgrp_/, '')}`,
      groupKey: group.key,
      views: group.children,
    })),
    ...extra.map(key => ({ id: `dept:${key}`, groupKey: `nav_${key}` as const, views: [key] })),
  ]
  return rooms.filter((room, index) => rooms.findIndex(other => other.id === room.id) === index)
}

export const CHAT_ROOMS = chatRooms(NAV_GROUPS)

export function visibleRooms(rooms: ChatRoom[], person: Pick<Person, 'isAdmin' | 'views'>): ChatRoom[] {
  if (person.isAdmin) return rooms
  return rooms.filter(room => room.views.some(view => person.views.includes(view)))
}

export function canOpenRoom(roomId: string, person: Person, rooms: ChatRoom[]): boolean {
  if (!person.id) return false
  if (roomId.startsWith('dm:')) return roomId.slice(3).split('|').includes(String(person.id))
  return visibleRooms(rooms, person).some(room => room.id === roomId)
}

/** The same id whichever of the two people opens the room. */
export const directRoomId = (a: unknown, b: unknown): string => `dm:${[String(a), String(b)].sort().join('|')}`

/** A message as it is stored; an empty one is not sent. */
export const cleanChatText = (value: unknown): string =>
  String(value ?? '')
    .replaceAll('\r', '')
    .trim()
    .slice(0, 2000)
