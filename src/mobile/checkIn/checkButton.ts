import { formatTimeOfDay } from '../../attendance/zoneMath'
import type { EmployeeHome } from '../employeeHome'
import type { Spot } from './positions'
import { countdownText, type ShiftPhase } from './shiftPhase'

export type ButtonColour = 'go' | 'brand' | 'ending' | 'warn' | 'idle'

export interface ButtonWords {
  colour: ButtonColour
  title: string
  sub?: string
  note?: string
  noteBad?: boolean
}

const CHECK_IN = 'تسجيل الحضور'
const CHECK_OUT = 'تسجيل الانصراف'
const BY_ITSELF = 'دوامك قائم. يُسجَّل الانصراف تلقائياً عند نهاية الدوام إن نسيت.'
const FREE_DAY = 'لا ينتظرك دوام اليوم: سجّل انصرافك بنفسك.'
const COME_BACK = 'إن وصلت إلى موقع عمل خلال ساعتين من خروجك فسجّل حضورك فيه، ويستمر يومك.'
const BACK_LATE = 'سُجّل انصرافك قبل نهاية الدوام. إن عدت إلى العمل فأبلغ الموارد البشرية لتصحّح وقتك.'
const FORGOTTEN = 'انتهى دوام اليوم. إن حضرت ونسيت التسجيل فلا تسجّل الآن، وأبلغ الموارد البشرية لتسجّل وقتك.'
const hasLeft = (at: string) =>
  `سُجّل انصرافك الساعة ${formatTimeOfDay(at)}. لا تسجّل حضورك الآن إلا إن كنت باقيًا لدوام جديد.`
const BY_HAND = 'العمل الإضافي معتمد: الانصراف يدوي ما دمت داخل النطاق.'

/** What the check button says, by where the employee and his day stand. */
export function buttonWords(home: EmployeeHome, phase: ShiftPhase, spot: Spot, now: number): ButtonWords {
  const note = home.ot?.status === 'approved' ? BY_HAND : home.free ? FREE_DAY : BY_ITSELF
  const noteBad = spot.kind === 'weak' || spot.kind === 'noloc'
  const isOver = home.shift && now >= Date.parse(home.shift.end_at)
  switch (phase.phase) {
    case 'done': {
      const title = home.out_auto ? 'اكتمل اليوم (انصراف تلقائي)' : 'اكتمل اليوم'
      const isBack = spot.kind === 'inside' && home.shift && !isOver
      const note = home.underway ? COME_BACK : isBack ? BACK_LATE : undefined
      const sub = `${formatTimeOfDay(home.check_in)} ← ${formatTimeOfDay(home.check_out)}`
      return { colour: 'brand', title, sub, note }
    }
    case 'left':
      return {
        colour: 'warn',
        title: 'غادرت نطاق العمل',
        sub: `يُسجَّل انصرافك بعد ${countdownText(phase.leftMs)}`,
        note: 'خرجت من نطاق العمل. إن لم تضغط سيُحتسب خروجك تلقائياً.',
        noteBad: true,
      }
    case 'working': {
      const sub = phase.ms === undefined ? undefined : `ينتهي دوامك بعد ${countdownText(phase.ms)}`
      return { colour: 'brand', title: CHECK_OUT, sub, note, noteBad }
    }
    case 'ending': {
      const sub = `اقترب وقت الانصراف · ${countdownText(phase.ms)}`
      return { colour: 'ending', title: CHECK_OUT, sub, note, noteBad }
    }
    case 'manual': {
      const sub = `الإضافي ينتهي بعد ${countdownText(phase.ms)}`
      return { colour: 'go', title: 'تسجيل الانصراف (عمل إضافي)', sub, note: BY_HAND, noteBad }
    }
    case 'end': {
      const sub = phase.manual ? 'انتهى الإضافي المعتمد' : 'انتهى دوامك — سجّل انصرافك'
      return { colour: 'go', title: CHECK_OUT, sub, note, noteBad }
    }
    default: {
      const hasForgotten = isOver && !home.underway
      const words = { title: CHECK_IN, ...beforeWork(spot), ...(hasForgotten && { note: FORGOTTEN, noteBad: true }) }
      // Who only came to press as he leaves would begin another 24 hours.
      return home.just_left && phase.phase === 'ready'
        ? { ...words, note: hasLeft(home.just_left), noteBad: true }
        : words
    }
  }
}

function beforeWork(spot: Spot): Omit<ButtonWords, 'title'> {
  switch (spot.kind) {
    case 'locating':
      return { colour: 'idle', note: 'جارٍ تحديد موقعك...' }
    case 'noloc':
      return { colour: 'warn', note: 'الموقع غير متاح. فعّله من إعدادات الهاتف.', noteBad: true }
    case 'open':
      return { colour: 'go', note: 'التسجيل غير مقيّد بالموقع' }
    case 'weak':
      return { colour: 'warn', note: 'دقة الموقع ضعيفة، اخرج إلى مكان مكشوف', noteBad: true }
    case 'inside':
      return { colour: 'go', sub: `داخل النطاق · ${spot.site}`, note: 'أنت داخل نطاق العمل، يمكنك التسجيل' }
    case 'outside':
      return {
        colour: 'warn',
        sub: `خارج النطاق · تبعد ${spot.gap} م عن الحدود`,
        note: `أنت خارج نطاق ${spot.site}${spot.radius === null ? '' : ` (المسموح ${spot.radius} م)`}`,
        noteBad: true,
      }
  }
}
