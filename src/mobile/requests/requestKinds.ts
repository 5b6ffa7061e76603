/*
 * Gives each kind of request its icon and colour, and remembers on the phone which kinds were used
 * last. rememberKind builds on recentKinds, so whatever is read back has been checked before it is
 * written again.
 */
import {
  Brush,
  Car,
  ClipboardList,
  Coffee,
  DoorOpen,
  HandCoins,
  IdCard,
  type LucideIcon,
  MessageCircleQuestion,
  Package,
  Palmtree,
  ShoppingCart,
  Wrench,
} from 'lucide-react'
import { isRequestKind, type RequestKindKey } from '../../foundation/collaboration/requestKinds'
import { readLocalJson, writeLocalJson } from '../../foundation/remember'

/** How phones draw each kind. */
export const KIND_LOOKS: Record<RequestKindKey, { icon: LucideIcon; bg: string }> = {
  leave: { icon: Palmtree, bg: '#0f766e' },
  advance: { icon: HandCoins, bg: '#047857' },
  iqama_card: { icon: IdCard, bg: '#0369a1' },
  resignation: { icon: DoorOpen, bg: '#be123c' },
  inquiry: { icon: MessageCircleQuestion, bg: '#4a2fe0' },
  stationery: { icon: ClipboardList, bg: '#6d28d9' },
  pantry: { icon: Coffee, bg: '#a16207' },
  cleaning: { icon: Brush, bg: '#0e7490' },
  maintenance: { icon: Wrench, bg: '#c2410c' },
  vehicle: { icon: Car, bg: '#1d4ed8' },
  material_request: { icon: Package, bg: '#b45309' },
  purchase_request: { icon: ShoppingCart, bg: '#be185d' },
}

/** A request that another screen has begun to write. */
export interface RequestPrefill {
  /**
   * newDraft does not read this; it takes the kind as an argument of its own.
   */
  type: RequestKindKey
  note?: string
  iqama_no?: string
  iqama_expiry?: string
}

const RECENT_KEY = 'navo-req-recent'
const RECENT_COUNT = 4

/** What was asked for last on this phone, the newest first. */
export function recentKinds(): RequestKindKey[] {
  // Stored data may have any shape, hence unknown. Unfit entries are dropped before the cut to
  // four, so they take up no place.
  const kept = readLocalJson<unknown>(RECENT_KEY, [])
  return Array.isArray(kept) ? kept.filter(isRequestKind).slice(0, RECENT_COUNT) : []
}

/**
 * A kind used again moves to the front instead of appearing twice. With leave, pantry, vehicle,
 * advance kept, vehicle gives vehicle, leave, pantry, advance; inquiry instead pushes advance out.
 */
export const rememberKind = (kind: RequestKindKey): void =>
  writeLocalJson(RECENT_KEY, [kind, ...recentKinds().filter(other => other !== kind)].slice(0, RECENT_COUNT))
