import type { REQUEST_DETAIL_TEXTS } from '../text/dictionaries/requestDetails.ts'

type Caption = keyof typeof REQUEST_DETAIL_TEXTS

/** What a kind of request asks for beside its text. */
export interface RequestField {
  /** By which it is stored. */
  key: string
  label: Caption
  is?: 'latin' | 'date'
  /** It is one of these; the first that is named stands there at the beginning. */
  choices?: { initial: string; words: Record<string, Caption> }
  /** What a phone hears where this is missing. Such a date is today's at first. */
  demanded?: string
  /** As phones call and send it, where that differs. */
  onPhone?: { key?: string; label?: string; placeholder?: string; words?: Record<string, string> }
}

interface RequestKind {
  /** Whose approver decides first. */
  department: 'hr' | 'warehouse' | 'finance'
  /** The kind's text in the dictionary of the web. */
  label: `req_${string}`
  /** What employees call it on their phones, and what they read below. */
  name: string
  hint: string
  /** What phones ask for in words; nothing where the fields say it all. */
  note?: string
  /** Nobody asks for it without saying why. */
  mustSayWhy?: true
  /** Phones offer it only to whoever belongs to a department. */
  departmental?: true
  /** The web offers it first of its department's kinds. */
  first?: true
  /** What its lines hold: items in stock, things in words, or these with a price. */
  lines?: 'stock' | 'supplies' | 'purchases'
  fields?: readonly RequestField[]
}

const PLACE = { demanded: 'route_required' }

/**
 * The kinds of departmental requests, as web, phones and the phones' function know them, in the order of the phones. A new
 * one needs its `label`, its place in the table `hr_requests` and an icon for phones besides.
 */
export const REQUEST_KINDS = {
  leave: {
    department: 'hr',
    label: 'req_leave',
    name: 'إجازة',
    hint: 'سنوية أو طارئة',
    note: 'ملاحظات (اختياري)',
    fields: [
      {
        key: 'leave_kind',
        label: 'rq_leave_kind',
        choices: { initial: 'annual', words: { annual: 'rq_leave_annual', emergency: 'rq_leave_emergency' } },
        onPhone: { key: 'kind', words: { annual: 'سنوية', emergency: 'طارئة' } },
      },
    ],
  },
  advance: {
    department: 'hr',
    label: 'req_advance',
    name: 'سلفة',
    hint: 'سلفة على الراتب',
    note: 'سبب السلفة',
    first: true,
  },
  iqama_card: {
    department: 'hr',
    label: 'req_iqama_card',
    name: 'بطاقة إقامة',
    hint: 'إصدار أو تجديد',
    note: 'ملاحظات',
    fields: [
      { key: 'iqama_no', label: 'rq_iqama_no', is: 'latin' },
      { key: 'iqama_expiry', label: 'rq_iqama_expiry', is: 'date' },
    ],
  },
  resignation: {
    department: 'hr',
    label: 'req_resignation',
    name: 'استقالة',
    hint: 'تقديم استقالة',
    note: 'سبب الاستقالة (مطلوب)',
    mustSayWhy: true,
  },
  inquiry: {
    department: 'hr',
    label: 'req_inquiry',
    name: 'استفسار',
    hint: 'سؤال للموارد البشرية',
    note: 'اكتب استفسارك (مطلوب)',
    mustSayWhy: true,
  },
  stationery: {
    department: 'warehouse',
    label: 'req_stationery',
    name: 'قرطاسية',
    hint: 'أدوات مكتبية',
    note: 'ملاحظات',
    lines: 'supplies',
  },
  pantry: {
    department: 'warehouse',
    label: 'req_pantry',
    name: 'ضيافة',
    hint: 'مشروبات وضيافة',
    note: 'ملاحظات',
    lines: 'supplies',
  },
  cleaning: {
    department: 'warehouse',
    label: 'req_cleaning',
    name: 'نظافة',
    hint: 'مستلزمات النظافة',
    note: 'ملاحظات',
    lines: 'supplies',
  },
  maintenance: {
    department: 'warehouse',
    label: 'req_maintenance',
    name: 'صيانة',
    hint: 'بلاغ عطل',
    note: 'وصف العطل',
    fields: [
      {
        key: 'location',
        label: 'rq_location',
        demanded: 'location_required',
        onPhone: { label: 'موقع العطل', placeholder: 'مثال: الدور الثاني - غرفة الاجتماعات' },
      },
      {
        key: 'priority',
        label: 'rq_priority',
        choices: {
          initial: 'normal',
          words: { low: 'rq_prio_low', normal: 'rq_prio_normal', urgent: 'rq_prio_urgent' },
        },
        onPhone: { words: { low: 'عادية', normal: 'متوسطة', urgent: 'عاجلة' } },
      },
    ],
  },
  vehicle: {
    department: 'warehouse',
    label: 'req_vehicle',
    name: 'مركبة',
    hint: 'طلب مركبة أو توصيل',
    fields: [
      { key: 'from', label: 'rq_from', ...PLACE },
      { key: 'to', label: 'rq_to', ...PLACE },
      { key: 'trip_date', label: 'rq_trip_date', is: 'date', demanded: 'bad_dates' },
      { key: 'purpose', label: 'rq_purpose', onPhone: { label: 'الغرض' } },
    ],
  },
  material_request: {
    department: 'warehouse',
    label: 'req_material',
    name: 'طلب مواد',
    hint: 'من المخزون',
    note: 'ملاحظات',
    departmental: true,
    first: true,
    lines: 'stock',
  },
  purchase_request: {
    department: 'finance',
    label: 'req_purchase',
    name: 'طلب شراء',
    hint: 'تقدير تكلفة',
    note: 'ملاحظات',
    departmental: true,
    lines: 'purchases',
  },
} satisfies Record<string, RequestKind>

export type RequestKindKey = keyof typeof REQUEST_KINDS
export type RequestDepartment = RequestKind['department']

export const isRequestKind = (key: unknown): key is RequestKindKey =>
  typeof key === 'string' && Object.hasOwn(REQUEST_KINDS, key)

export const requestKind = (key: RequestKindKey): RequestKind => REQUEST_KINDS[key]
export const requestKindKeys = Object.keys(REQUEST_KINDS) as RequestKindKey[]

const kindsOf = (department: RequestDepartment): RequestKindKey[] => {
  const kinds = requestKindKeys.filter(key => requestKind(key).department === department)
  return kinds.sort((a, b) => Number(requestKind(b).first ?? false) - Number(requestKind(a).first ?? false))
}

/** What can be asked of each department; the first is offered first. */
export const REQUEST_KINDS_BY_DEPARTMENT: Record<RequestDepartment, RequestKindKey[]> = {
  hr: kindsOf('hr'),
  warehouse: kindsOf('warehouse'),
  finance: kindsOf('finance'),
}

/** The request portal's tiles, in order. */
export const PORTAL_REQUEST_TYPES = [
  ...(['advance', 'leave', 'stationery', 'pantry'] as const),
  ...(['cleaning', 'iqama_card', 'maintenance', 'vehicle'] as const),
]
export type PortalRequestType = (typeof PORTAL_REQUEST_TYPES)[number]

/** What stands in the fields of a kind before somebody writes there. */
export const initialFields = (key: RequestKindKey, today: string): Record<string, string> =>
  Object.fromEntries(
    (requestKind(key).fields ?? []).map(({ key, is, choices, demanded }) => [
      key,
      choices?.initial ?? (is === 'date' && demanded ? today : ''),
    ]),
  )
