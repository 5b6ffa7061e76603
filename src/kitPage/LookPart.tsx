/*
 * Shows the basic look of the kit: logo, colours, type sizes, page heading, notices, badges,
 * buttons and a card. It is a static page without state, and its buttons have no handlers. Texts
 * come in three ways: t looks up a key, say picks from an Arabic and English pair, and some lines
 * compare lang directly. The looks themselves come from shared class names and components, so a
 * change in the theme shows here.
 */
import { Pencil, Printer, Trash2 } from 'lucide-react'
import { Badge } from '../foundation/kit/Badge'
import { BrandLogo } from '../foundation/kit/brand'
import { Notice } from '../foundation/kit/notices/Notice'
import { PageHeading } from '../foundation/kit/screens/PageHeading'
import {
  cardCls,
  compactBtnCls,
  dangerBtnCls,
  iconBtnCls,
  primaryBtnCls,
  secondaryBtnCls,
  THEME,
} from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { Sample } from './Sample'
import { useSay } from './useSay'

/**
 * Whole class names, because Tailwind finds classes by scanning the source for complete names; one
 * put together from bg- and a variable would get no style. Each string serves as the swatch's
 * class, its caption and its React key, so the caption can't drift from the colour shown.
 */
const COLOURS = ['bg-brand', 'bg-brand-dark', 'bg-brand-line', 'bg-brand-soft', 'bg-brand-tint']

export function LookPart() {
  // Where lang is compared below, only en gives the English text and anything else falls to the
  // Arabic. A third language would therefore show Arabic in those lines.
  const { lang, t } = useLanguage()
  const say = useSay()
  // The logo stands once in its dark tone on the canvas colour, once in its default tone on the
  // dark brand colour, and once bare with a height of 34. The canvas is set through style because
  // THEME holds a value and not a class. In the type sample the digits 1234567890 stand outside
  // the language test, so both languages show them, and the last line has a width of w-28 with
  // truncate, so that its text is cut off. Buttons that hold only an icon carry an aria-label: the
  // icon is hidden from screen readers, and without the label they would have no name. The save
  // button comes twice to compare it with its disabled state.
  return (
    <>
      <Sample ar="العلامة" en="Brand">
        <div className="flex flex-wrap items-center gap-4">
          <div className="rounded-xl p-5" style={{ background: THEME.canvas }}>
            <BrandLogo tone="dark" />
          </div>
          <div className="rounded-xl bg-brand-dark p-5">
            <BrandLogo />
          </div>
          <BrandLogo bare tone="dark" h={34} />
        </div>
      </Sample>
      <Sample ar="الألوان" en="Colours">
        <div className="flex flex-wrap gap-3 text-xs">
          {COLOURS.map(colour => (
            <div key={colour} className="grid gap-1">
              <span className={`block h-12 w-24 rounded-lg ${colour}`} />
              <code dir="ltr">{colour}</code>
            </div>
          ))}
        </div>
      </Sample>
      <Sample ar="الخط" en="Type">
        <div className="grid gap-1">
          <p className="text-2xl font-semibold">{lang === 'en' ? 'Sales invoices' : 'فواتير المبيعات'} 1234567890</p>
          <p className="text-lg font-semibold">
            {lang === 'en' ? 'Amounts due this week' : 'المبالغ المستحقة هذا الأسبوع'}
          </p>
          <p className="text-sm">
            {lang === 'en'
              ? 'The text of records, forms and tables. INV-2026-00042 is due on 2026-11-01.'
              : 'نص السجلات والنماذج والجداول. الفاتورة INV-2026-00042 تستحق في نهاية الشهر.'}
          </p>
          <p className="text-xs text-slate-500">{lang === 'en' ? 'Notes and captions' : 'الملاحظات والتعليقات'}</p>
          <p className="w-28 truncate text-xs">
            {lang === 'en' ? 'A small text that is cut off' : 'المشتري الذي يلي نصه حرف الياء'}
          </p>
        </div>
      </Sample>
      <Sample ar="عنوان الصفحة" en="Page heading">
        <PageHeading
          title={lang === 'en' ? 'Sales invoices' : 'فواتير المبيعات'}
          subtitle={
            lang === 'en' ? 'One filled button: what most people come for' : 'زر ممتلئ واحد: ما يأتي الناس من أجله'
          }
          actions={
            <>
              <button type="button" className={secondaryBtnCls}>
                {t('print')}
              </button>
              <button type="button" className={primaryBtnCls}>
                {t('new_invoice')}
              </button>
            </>
          }
        />
      </Sample>
      <Sample ar="التنبيهات" en="Notices">
        <div className="grid gap-3 lg:grid-cols-2">
          <Notice tone="info">{lang === 'en' ? 'The month closes on Thursday.' : 'يُقفل الشهر يوم الخميس.'}</Notice>
          <Notice tone="good">{lang === 'en' ? 'The mail is on its way.' : 'البريد في طريقه.'}</Notice>
          <Notice tone="warn" title={lang === 'en' ? 'Details are missing' : 'بيانات ناقصة'}>
            {lang === 'en' ? 'The VAT number of the company' : 'الرقم الضريبي للمنشأة'}
          </Notice>
          <Notice
            tone="risk"
            action={
              <button type="button" className={`${secondaryBtnCls} ${compactBtnCls}`}>
                {t('ss_retry')}
              </button>
            }
          >
            {t('ss_err_load')}
          </Notice>
        </div>
      </Sample>
      <Sample ar="الحالات" en="States">
        <div className="flex flex-wrap gap-2">
          <Badge tone="good" text={say('نشط', 'Active')} />
          <Badge tone="info" text={t('credit')} />
          <Badge tone="warn" text={say('مرتجع', 'Returned')} />
          <Badge tone="off" text={say('ملغاة', 'Cancelled')} />
          <Badge tone="none" text={t('cash')} />
        </div>
      </Sample>
      <Sample ar="الأزرار" en="Buttons">
        <div className="flex flex-wrap items-center gap-2">
          <button type="button" className={primaryBtnCls}>
            {t('save')}
          </button>
          <button type="button" className={secondaryBtnCls}>
            <Printer aria-hidden className="size-4" />
            {t('print')}
          </button>
          <button type="button" className={dangerBtnCls}>
            {t('delete')}
          </button>
          <button type="button" disabled className={primaryBtnCls}>
            {t('save')}
          </button>
          <button type="button" aria-label={t('edit')} className={iconBtnCls}>
            <Pencil aria-hidden className="size-4" />
          </button>
          <button type="button" aria-label={t('delete')} className={iconBtnCls}>
            <Trash2 aria-hidden className="size-4" />
          </button>
        </div>
      </Sample>
      <Sample ar="بطاقة" en="Card">
        <div className={`${cardCls} max-w-md p-4 text-sm`}>
          {lang === 'en' ? 'A white card on the page’s grey.' : 'بطاقة بيضاء على خلفية الصفحة الرمادية.'}
        </div>
      </Sample>
    </>
  )
}
