import { num } from './numbers'

const UP_TO_NINETEEN = [
  'صفر',
  'واحد',
  'اثنان',
  'ثلاثة',
  'أربعة',
  'خمسة',
  'ستة',
  'سبعة',
  'ثمانية',
  'تسعة',
  'عشرة',
  'أحد عشر',
  'اثنا عشر',
  'ثلاثة عشر',
  'أربعة عشر',
  'خمسة عشر',
  'ستة عشر',
  'سبعة عشر',
  'ثمانية عشر',
  'تسعة عشر',
]
const TENS = ['', '', 'عشرون', 'ثلاثون', 'أربعون', 'خمسون', 'ستون', 'سبعون', 'ثمانون', 'تسعون']
const HUNDREDS = ['', 'مائة', 'مائتان', 'ثلاثمائة', 'أربعمائة', 'خمسمائة', 'ستمائة', 'سبعمائة', 'ثمانمائة', 'تسعمائة']
/** One, two, three to ten, eleven and more. */
const SCALES = [
  ['مليار', 'ملياران', 'مليارات', 'مليار'],
  ['مليون', 'مليونان', 'ملايين', 'مليون'],
  ['ألف', 'ألفان', 'آلاف', 'ألف'],
]

export function hundredsToArabicWords(value: number): string {
  const rest = value % 100
  const parts: string[] = []
  if (value >= 100) parts.push(HUNDREDS[Math.floor(value / 100)])
  if (rest > 0 && rest < 20) parts.push(UP_TO_NINETEEN[rest])
  if (rest >= 20) {
    if (rest % 10) parts.push(UP_TO_NINETEEN[rest % 10])
    parts.push(TENS[Math.floor(rest / 10)])
  }
  return parts.join(' و')
}

function scaleWords(group: number, [one, two, few, many]: string[]): string {
  if (group === 1) return one
  if (group === 2) return two
  return `${hundredsToArabicWords(group)} ${group <= 10 ? few : many}`
}

/** The whole part of a number's magnitude in words, up to the milliards. */
export function numberInArabicWords(value: unknown): string {
  const whole = Math.floor(Math.abs(num(value)))
  if (whole === 0) return UP_TO_NINETEEN[0]
  const parts = SCALES.flatMap((scale, index) => {
    const group = Math.floor(whole / 1000 ** (3 - index)) % 1000
    return group ? [scaleWords(group, scale)] : []
  })
  if (whole % 1000) parts.push(hundredsToArabicWords(whole % 1000))
  return parts.join(' و')
}

/** An amount in riyals and halalas, as it stands at the foot of a printed document. */
export function amountInArabicWords(amount: unknown, { unit = 'ريال سعودي', subUnit = 'هللة' } = {}): string {
  const halalas = Math.round(num(amount) * 100)
  const riyals = Math.floor(halalas / 100)
  const words =
    unit === 'ريال سعودي' && riyals === 1
      ? 'ريال سعودي واحد'
      : unit === 'ريال سعودي' && riyals === 2
        ? 'ريالان سعوديان'
        : `${numberInArabicWords(riyals)} ${unit}`
  const rest = halalas % 100
  return rest ? `${words} و${numberInArabicWords(rest)} ${subUnit} فقط لا غير` : `${words} فقط لا غير`
}
