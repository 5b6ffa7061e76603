/*
 * Builds the page that frames the sample parts, with a header of links, a language button and one
 * labelled section for each part shown. The PARTS table drives both the links and the sections,
 * and the part prop narrows the sections to one. The current language picks the texts and is
 * carried along in the links.
 */
import { Languages } from 'lucide-react'
import type { ComponentType } from 'react'
import { secondaryBtnCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { AdsPart } from './AdsPart'
import { ChartsPart } from './ChartsPart'
import { DashboardPart } from './DashboardPart'
import { DialogsPart } from './DialogsPart'
import { FieldsPart } from './FieldsPart'
import { HubPart } from './HubPart'
import { LanguagesPart } from './LanguagesPart'
import { LookPart } from './LookPart'
import { MoneyPart } from './MoneyPart'
import { RecordsPart } from './RecordsPart'
import { RegisterPart, ReportsPart } from './reportSamples'
import { TablesPart } from './TablesPart'
import { WorkspacePart } from './WorkspacePart'

/**
 * The key is the part value in the address, the React key and the name compared with the part
 * prop, so renaming one breaks existing links to it. The order here is the order of the links and
 * sections. Each entry needs both ar and en, because the names are read by language code.
 */
const PARTS: Record<string, { ar: string; en: string; Part: ComponentType }> = {
  look: { ar: 'المظهر', en: 'Look', Part: LookPart },
  languages: { ar: 'لغتان في صفحة', en: 'Two languages', Part: LanguagesPart },
  fields: { ar: 'الحقول', en: 'Fields', Part: FieldsPart },
  dialogs: { ar: 'النوافذ والتنبيهات', en: 'Dialogs and toasts', Part: DialogsPart },
  tables: { ar: 'الجداول', en: 'Tables', Part: TablesPart },
  reports: { ar: 'التقارير', en: 'Reports', Part: ReportsPart },
  register: { ar: 'السجلات', en: 'Registers', Part: RegisterPart },
  records: { ar: 'حال السجل', en: 'States of records', Part: RecordsPart },
  dashboard: { ar: 'لوحة المؤشرات', en: 'Dashboard', Part: DashboardPart },
  hub: { ar: 'بطاقات الرئيسية', en: 'Cards of the hub', Part: HubPart },
  charts: { ar: 'الرسوم البيانية', en: 'Charts', Part: ChartsPart },
  money: { ar: 'المال', en: 'Money', Part: MoneyPart },
  ads: { ar: 'الإعلانات والعروض', en: 'Ads and offers', Part: AdsPart },
  workspace: { ar: 'إطار الوحدة', en: 'Module frame', Part: WorkspacePart },
}

/** Every piece of the screen kit with sample records, for developers. Later screens are compared with it. */
export function KitPage({ part }: { part: string | null }) {
  // setLang is called with ?. further down, so where the language context supplies no setter the
  // button does nothing instead of throwing.
  const { lang, setLang } = useLanguage()
  // Without a part, whether null or an empty string, each entry passes the filter. With charts
  // only that one stays, and an unknown name leaves no section at all while the header and its
  // links remain.
  const shown = Object.entries(PARTS).filter(([key]) => !part || key === part)
  // The language to switch to. The button is labelled in it and carries it as its lang attribute,
  // so a screen reader can pronounce the label properly: on an English page it reads العربية.
  const other = lang === 'en' ? 'ar' : 'en'
  // The links list PARTS and not shown, so one can still move to the others from a single part. An
  // example is ?lang=en&part=charts. Without a part no link is marked as current. In the sections,
  // Part is taken out with its capital letter, as JSX requires for a component, and the rest
  // serves as the name.
  return (
    <div className="mx-auto max-w-7xl px-4 pb-16 sm:px-8">
      <header className="flex flex-wrap items-center gap-x-5 gap-y-1 border-b border-slate-200 py-4 text-sm">
        <p className="text-lg font-semibold">{lang === 'en' ? 'Screen kit' : 'عناصر الشاشات'}</p>
        <nav aria-label="parts" className="flex flex-wrap gap-x-4 gap-y-1">
          {Object.entries(PARTS).map(([key, name]) => (
            <a
              key={key}
              href={`?lang=${lang}&part=${key}`}
              aria-current={key === part ? 'page' : undefined}
              className="rounded-sm text-slate-600 hover:text-brand aria-[current]:font-semibold aria-[current]:text-brand"
            >
              {name[lang]}
            </a>
          ))}
        </nav>
        <button
          type="button"
          data-testid="kit-lang"
          lang={other}
          onClick={() => setLang?.(other)}
          className={`${secondaryBtnCls} ms-auto`}
        >
          <Languages aria-hidden className="size-4" />
          {other === 'en' ? 'English' : 'العربية'}
        </button>
      </header>
      <main>
        {shown.map(([key, { Part, ...name }]) => (
          <section
            key={key}
            aria-label={name[lang]}
            className="grid grid-cols-1 gap-6 py-8 [&+section]:border-t [&+section]:border-slate-200"
          >
            <Part />
          </section>
        ))}
      </main>
    </div>
  )
}
