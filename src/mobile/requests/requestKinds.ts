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
import { readLocalJson, writeLocalJson } from '../../foundation/remember'
import { REQUEST_NAMES } from './requestNames'

interface RequestKind {
  name: string
  hint: string
  Icon: LucideIcon
  colour: string
}

/** What employees ask for, in the order in which it is offered. */
export const REQUEST_KINDS = {
  leave: { name: REQUEST_NAMES.leave, hint: 'سنوية أو طارئة', Icon: Palmtree, colour: '#0f766e' },
  advance: { name: REQUEST_NAMES.advance, hint: 'سلفة على الراتب', Icon: HandCoins, colour: '#047857' },
  iqama_card: { name: REQUEST_NAMES.iqama_card, hint: 'إصدار أو تجديد', Icon: IdCard, colour: '#0369a1' },
  resignation: { name: REQUEST_NAMES.resignation, hint: 'تقديم استقالة', Icon: DoorOpen, colour: '#be123c' },
  inquiry: {
    name: REQUEST_NAMES.inquiry,
    hint: 'سؤال للموارد البشرية',
    Icon: MessageCircleQuestion,
    colour: '#4a2fe0',
  },
  stationery: { name: REQUEST_NAMES.stationery, hint: 'أدوات مكتبية', Icon: ClipboardList, colour: '#6d28d9' },
  pantry: { name: REQUEST_NAMES.pantry, hint: 'مشروبات وضيافة', Icon: Coffee, colour: '#a16207' },
  cleaning: { name: REQUEST_NAMES.cleaning, hint: 'مستلزمات النظافة', Icon: Brush, colour: '#0e7490' },
  maintenance: { name: REQUEST_NAMES.maintenance, hint: 'بلاغ عطل', Icon: Wrench, colour: '#c2410c' },
  vehicle: { name: REQUEST_NAMES.vehicle, hint: 'طلب مركبة أو توصيل', Icon: Car, colour: '#1d4ed8' },
  material_request: { name: REQUEST_NAMES.material_request, hint: 'من المخزون', Icon: Package, colour: '#b45309' },
  purchase_request: {
    name: REQUEST_NAMES.purchase_request,
    hint: 'تقدير تكلفة',
    Icon: ShoppingCart,
    colour: '#be185d',
  },
} satisfies Record<string, RequestKind>
export type RequestKindKey = keyof typeof REQUEST_KINDS

export const isRequestKind = (key: unknown): key is RequestKindKey =>
  typeof key === 'string' && Object.hasOwn(REQUEST_KINDS, key)

/** A request that another screen has begun to write. */
export interface RequestPrefill {
  type: RequestKindKey
  note?: string
  iqama_no?: string
  iqama_expiry?: string
}

const RECENT_KEY = 'navo-req-recent'
const RECENT_COUNT = 4

/** What was asked for last on this phone, the newest first. */
export function recentKinds(): RequestKindKey[] {
  const kept = readLocalJson<unknown>(RECENT_KEY, [])
  return Array.isArray(kept) ? kept.filter(isRequestKind).slice(0, RECENT_COUNT) : []
}

export const rememberKind = (kind: RequestKindKey): void =>
  writeLocalJson(RECENT_KEY, [kind, ...recentKinds().filter(other => other !== kind)].slice(0, RECENT_COUNT))
