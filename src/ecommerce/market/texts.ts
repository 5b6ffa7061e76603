import { useLanguage } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'

const marketTexts = moduleTexts({
  title: ['أسعار السوق المباشرة', 'Live market rates'],
  subtitle: [
    'تُجلب من مزوّدين مجانيين وتشترك فيها كل المتاجر. لا تُستخدم في أي فاتورة حتى تُعتمد في دفتر الأسعار.',
    'Fetched from free providers and shared by all stores. Not used on any invoice until adopted into the price book.',
  ],
  refresh: ['تحديث الآن', 'Refresh now'],
  refreshing: ['جارٍ التحديث…', 'Refreshing…'],
  not_refreshed: ['تعذّر تحديث الأسعار. حاول بعد قليل.', 'The rates could not be refreshed. Try again in a while.'],
  none: ['لا توجد أسعار بعد. اضغط تحديث.', 'No rates yet. Press refresh.'],
  gold: ['الذهب (دولار للأونصة)', 'Gold (USD per ounce)'],
  silver: ['الفضة (دولار للأونصة)', 'Silver (USD per ounce)'],
  gram: ['غرام عيار 24 المرجعي (ر.س)', 'Reference 24K gram (SAR)'],
  not_fetched: ['لم يُجلب بعد', 'Not fetched yet'],
  too_old: [
    'مضى على السعر أكثر من 3 ساعات، لذلك لن يُطبّق تلقائيًا',
    'Price is older than 3 hours, so it will not be applied automatically',
  ],
  provider: ['المزوّد', 'Provider'],
  not_run: ['لم يعمل بعد', 'Not run yet'],
  failing: ['فشل الجلب', 'Fetch failed'],
  no_answer: ['المصدر لا يجيب الآن', 'The source doesn’t answer at the moment'],
  no_prices: ['أجاب المصدر دون أسعار', 'The source answered without prices'],
  working: ['يعمل', 'Working'],
  last_update: ['آخر تحديث', 'Last update'],
  feed: ['تطبيق أسعار المزوّد تلقائيًا على دفتر الأسعار', 'Apply provider prices to the price book automatically'],
  feed_how: [
    'عند التفعيل تُحسب الأسعار من سعر الأونصة بسعر الصرف والهامش لديك، وتُسجّل بمصدر «تلقائي». لا يُطبّق التغيّر الكبير، بل يُسجّل في سجل المزامنة لتؤكده.',
    'When on, prices are computed from the ounce price with your peg and margin, and recorded with source "Automatic". A large move is not applied and is logged in the sync log for you to confirm.',
  ],
  currencies: ['أسعار العملات مقابل الريال', 'Currency rates vs the riyal'],
  currencies_how: ['وحدة واحدة من العملة = كم ريالًا', '1 unit of the currency = how many riyals'],
  all_currencies: ['كل العملات', 'All currencies'],
  thanks: ['أسعار العملات', 'Currency rates'],
})

export function useMarketText() {
  const { lang } = useLanguage()
  return (key: Parameters<typeof marketTexts>[1]) => marketTexts(lang, key)
}
