import type { Lang } from '../text/language'

const RIYADH = { timeZone: 'Asia/Riyadh' } as const
const LOCALES = { ar: 'ar-SA-u-nu-latn', en: 'en-GB' }

const formats = (options: Intl.DateTimeFormatOptions) => ({
  ar: new Intl.DateTimeFormat(LOCALES.ar, { ...RIYADH, ...options }),
  en: new Intl.DateTimeFormat(LOCALES.en, { ...RIYADH, ...options }),
})
const DAYS = formats({ day: 'numeric', month: 'short', year: 'numeric' })
const MOMENTS = formats({ day: 'numeric', month: 'short', year: 'numeric', hour: 'numeric', minute: '2-digit' })

/** A day as people write it. */
export const formatHubDate = (moment: string, lang: Lang): string => DAYS[lang].format(new Date(moment))

/** The same with the time, for an appointment. */
export const formatHubMoment = (moment: string, lang: Lang): string => MOMENTS[lang].format(new Date(moment))
