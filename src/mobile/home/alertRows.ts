import { monthLabel } from '../../foundation/text/dates'
import { ltr } from '../../foundation/text/ltr'
import type { ServiceKey, ServiceOptions } from '../serviceProps'
import { daysText, fullDateText } from '../work/formats'

const FEMININE = { ends: 'تنتهي', ended: 'منتهية' }
const MASCULINE = { ends: 'ينتهي', ended: 'منتهٍ' }
const DOCUMENTS = {
  iqama: { label: 'الإقامة', ...FEMININE },
  passport: { label: 'جواز السفر', ...MASCULINE },
  permit: { label: 'رخصة العمل', ...FEMININE },
  kafala: { label: 'عقد الكفالة', ...MASCULINE },
}

/** What the server has to tell; an older app doesn't know every kind. */
export type HomeAlert =
  | { kind: 'doc'; key: keyof typeof DOCUMENTS; days: number; date: string }
  /** Awaited while the money is still on its way. */
  | { kind: 'salary'; month: string; awaited?: true }
  | { kind: 'holiday'; name: string; days: number; from: string }

export interface AlertRow {
  title: string
  text: string
  urgent?: boolean
  /** It is too late already. */
  expired?: boolean
  button: string
  opens: ServiceKey
  options?: ServiceOptions
}

/** What an alert says, and where it leads; nothing for a kind that this app doesn't know. */
export function alertRow(alert: HomeAlert): AlertRow | null {
  switch (alert.kind) {
    case 'doc': {
      const { key, days, date } = alert
      if (!DOCUMENTS[key]) return null
      const { label, ends, ended } = DOCUMENTS[key]
      const when =
        days < 0 ? `${ended} منذ ${daysText(-days)}` : days === 0 ? `${ends} اليوم` : `${ends} بعد ${daysText(days)}`
      return {
        title: `${label} ${when}`,
        text: ltr(fullDateText(date)),
        urgent: days < 15,
        expired: days < 0,
        button: 'طلب تجديد',
        opens: 'req',
        options: {
          request:
            key === 'iqama'
              ? { type: 'iqama_card', iqama_expiry: date, note: 'طلب تجديد الإقامة' }
              : { type: 'inquiry', note: `طلب متابعة تجديد ${label} (${ends} ${date})` },
        },
      }
    }
    case 'salary':
      return {
        title: `${alert.awaited ? 'اعتُمد' : 'تم تنزيل'} راتب ${monthLabel(alert.month, 'ar')}`,
        text: 'تفاصيل القسيمة في «قسائم الراتب»',
        button: 'عرض',
        opens: 'pay',
      }
    case 'holiday': {
      const { name, days, from } = alert
      const when = days <= 0 ? 'جارية الآن' : days === 1 ? 'غدًا' : `بعد ${daysText(days)}`
      return { title: name, text: `${when} · ${ltr(fullDateText(from))}`, button: 'التفاصيل', opens: 'hol' }
    }
    default:
      return null
  }
}
