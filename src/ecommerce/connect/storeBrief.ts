/*
 * Puts together one plain text that tells a store's developer how to connect: address, key
 * handling, routes, optional tracking line, retry rule and two curl samples. The prose comes from
 * WORDS in the chosen language, while the samples come from apiCodeSample and are the same in
 * both. Entries are joined with line breaks, so the order of the array is the order of the text.
 */
import type { Lang } from '../../foundation/text/language'
import { apiCodeSample } from './apiCodeSample'
import { trackingLine } from './trackingLine'

interface Brief {
  name: string
  base: string
  /** Both empty while visitors aren't counted. */
  script?: string
  /**
   * May be null as well as absent; both leave the tracking part out.
   */
  token?: string | null
}

/**
 * With satisfies a missing language is a type error, yet the precise types stay, so title can
 * still be called as a function.
 */
const WORDS = {
  en: {
    // The name goes in as it is: "Cups" gives Connect the store "Cups" to NAVO.
    title: (name: string) => `Connect the store "${name}" to NAVO`,
    base: 'Base address',
    key: 'Key: put it in a server environment variable NAVO_KEY only (never in store pages).',
    header: 'Header on every request: x-api-key: <NAVO_KEY>',
    routes: 'Routes',
    catalog:
      '- GET /catalog: published products with listing_id and the price NAVO computes. Show this price in the store.',
    orders:
      '- POST /orders: send each order once it is placed. external_id is the store order number and prevents duplicates.',
    status:
      '- POST /order-status: send the payment notice when it arrives, with payment.reference required. If you get not_accepted retry later. order_rejected is final: do not retry, return the money to the buyer.',
    tracking: 'Visitor tracking: put this line in the head of every store page',
    retry: 'Retry on 429 and 500. Re-sending is safe.',
  },
  ar: {
    title: (name: string) => `تعليمات ربط المتجر «${name}» بنظام NAVO`,
    base: 'العنوان الأساسي',
    key: 'المفتاح: ضعه في متغير بيئة NAVO_KEY على خادم المتجر فقط (لا يوضع في صفحات المتجر).',
    header: 'الترويسة في كل طلب: x-api-key: <NAVO_KEY>',
    routes: 'المسارات',
    catalog: '- GET /catalog: المنتجات المنشورة مع listing_id والسعر الذي يحسبه النظام. اعرض هذا السعر في المتجر.',
    orders: '- POST /orders: أرسل كل طلب بعد إتمامه. external_id رقم الطلب في المتجر ويمنع التكرار.',
    status:
      '- POST /order-status: أرسل خبر الدفع عند وصوله، مع payment.reference إلزاميا. إن رجع not_accepted أعد المحاولة لاحقا. أما order_rejected فنهائي: لا تعد المحاولة وأعد المبلغ إلى المشتري.',
    tracking: 'تتبع الزوار: ضع هذا السطر في ترويسة كل صفحات المتجر قبل وسم الإغلاق للرأس',
    retry: 'أعد المحاولة عند 429 و500. إعادة الإرسال آمنة.',
  },
} satisfies Record<Lang, unknown>

/** All that the developer of a store has to know, as one text to send. */
export function storeBrief({ name, base, script, token }: Brief, lang: Lang): string {
  const words = WORDS[lang]
  // The tracking part is spread in as three entries or none, and needs both script and token,
  // since a line without either couldn't count visitors. apiCodeSample gets no key here, so it has
  // none to write into a text that is meant to be passed on.
  return [
    words.title(name),
    '',
    `${words.base}: ${base}`,
    words.key,
    words.header,
    '',
    `${words.routes}:`,
    words.catalog,
    words.orders,
    words.status,
    '',
    ...(script && token ? [`${words.tracking}:`, trackingLine(script, token), ''] : []),
    words.retry,
    '',
    '--- order ---',
    apiCodeSample('order', 'curl', base),
    '',
    '--- payment notice ---',
    apiCodeSample('status', 'curl', base),
  ].join('\n')
}
