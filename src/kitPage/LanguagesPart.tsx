/*
 * Puts one supplier with a Latin name and one with an Arabic name through headings, notices,
 * figures, table cells, choices and narrow boxes. Both records take the same path, so in either
 * page language one of the names runs against the direction of the page. The helpers apart, coded
 * and route prepare text that mixes directions, and sentence joins them with a translated
 * template.
 */
import { FigureRow } from '../foundation/dashboard/FigureRow'
import { ChoiceOption } from '../foundation/forms/ChoiceOption'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { Badge } from '../foundation/kit/Badge'
import { Notice } from '../foundation/kit/notices/Notice'
import { OneLine } from '../foundation/kit/OneLine'
import { PageHeading } from '../foundation/kit/screens/PageHeading'
import { TwoLines } from '../foundation/kit/TwoLines'
import { cardCls, inputCls } from '../foundation/kit/theme'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { DataTable } from '../foundation/lists/table/DataTable'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import { apart, coded, route } from '../foundation/text/ltr'
import { SAR } from '../foundation/text/numbers'
import { Sample } from './Sample'
import { useSay } from './useSay'

/**
 * The map adds what both records share, along with an id equal to the code. The id serves as React
 * key below, so the codes have to differ.
 */
const SUPPLIERS = [
  { code: '1001-A', name: 'Eastern Oasis Trading & Contracting (KSA) Ltd.', hours: ['08:00', '16:30'] },
  { code: '1002-B', name: 'مؤسسة الواحة الشرقية للتجارة والمقاولات (فرع الخبر)', hours: ['14:00', '22:30'] },
].map(supplier => ({ ...supplier, since: '2026-03-09', id: supplier.code }))

/**
 * Derived from the array after the map, so since and id belong to the type, and a field added
 * above is known to the columns at once.
 */
type Supplier = (typeof SUPPLIERS)[number]

/** Names of both languages beside dates and codes: each keeps its own order, and stands where the page has it. */
export function LanguagesPart() {
  const say = useSay()
  const { lang } = useLanguage()
  // The translations place the words in their own order, so values are filled in by name and not
  // joined one after another. The names in braces must be the same as the keys of the object. The
  // supplier's name goes through apart, as it may be in the other script. The first record reads
  // in English: Eastern Oasis Trading & Contracting (KSA) Ltd. supplies since 2026-03-09 under
  // 1001-A.
  const sentence = ({ code, name, since }: Supplier) =>
    fillTemplate(say('يورّد {name} منذ {since} بموجب العقد {code}.', '{name} supplies since {since} under {code}.'), {
      name: apart(name),
      since,
      code,
    })
  // The keys name and code are plain fields of a supplier and need no text function. The keys
  // known and state are not fields, so text has to work out their content, and hours is an array
  // that route turns into one text for the current language. Labels hold both languages and not
  // the result of say.
  const columns: ReportColumn<Supplier>[] = [
    { key: 'name', label: { ar: 'المورد', en: 'Supplier' }, strong: true },
    { key: 'code', label: { ar: 'الرمز', en: 'Code' }, ltr: true, card: 'plain' },
    { key: 'known', label: { ar: 'الرمز والاسم', en: 'Code and name' }, text: ({ code, name }) => coded(code, name) },
    { key: 'hours', label: { ar: 'الدوام', en: 'Hours' }, text: ({ hours }) => route(hours, lang) },
    {
      key: 'state',
      label: { ar: 'الحالة', en: 'State' },
      // Gives the state as a plain string beside the badge that render draws. Both call say with
      // the same pair of words; change them together, or the two will differ.
      text: () => say('نشط', 'Active'),
      render: () => <Badge tone="good" text={say('نشط', 'Active')} />,
    },
  ]
  // In the first choice the code and each hour go through apart separately, so a run such as
  // 1001-A (08:00 – 16:30) keeps its parts in order on an Arabic page. It has to be done in the
  // text, since an HTML option shows text and no inner markup. In the narrow box, where markup is
  // possible, a bdi element does this for the name. That box is only w-72 wide, so the long names
  // have to be cut or wrapped.
  return (
    <>
      {SUPPLIERS.map(supplier => (
        <Sample key={supplier.id} ar="عنوان وتنبيه" en="Heading and notice">
          <PageHeading title={`${say('المورد', 'Supplier')}: ${apart(supplier.name)}`} subtitle={sentence(supplier)} />
          <Notice tone="info" className="mt-2 max-w-xl">
            {sentence(supplier)}
          </Notice>
        </Sample>
      ))}
      <Sample ar="أرقام بأسمائها" en="Figures and their names">
        <FigureRow
          items={SUPPLIERS.map(({ id, name, code }) => ({ id, label: name, value: SAR(48_250.5), sub: code }))}
        />
      </Sample>
      <Sample ar="خلايا" en="Cells">
        <div className={cardCls}>
          <DataTable cols={columns} rows={SUPPLIERS} />
        </div>
      </Sample>
      <div className="grid gap-6 sm:grid-cols-2">
        <Sample ar="اختيارات" en="Choices">
          <div className="grid gap-3">
            {SUPPLIERS.map(({ id, code, name, hours }) => (
              <FieldLabel key={id} label={say('المورد', 'Supplier')}>
                <select className={inputCls}>
                  <ChoiceOption value="hours" text={`${apart(code)} (${hours.map(apart).join(' – ')})`} />
                  <ChoiceOption value="name" text={name} />
                  <ChoiceOption value="coded" text={coded(code, name)} />
                </select>
              </FieldLabel>
            ))}
          </div>
        </Sample>
        <Sample ar="أسماء بلا مكان كافٍ" en="Names without room">
          <div className={`${cardCls} grid w-72 max-w-full grid-cols-1 gap-2 p-3 text-sm`}>
            {SUPPLIERS.map(({ id, name, code }) => (
              <div key={id} className="grid grid-cols-1 gap-1">
                <OneLine text={name} />
                <TwoLines main={name} more={code} />
                <p className="truncate">
                  <bdi>{name}</bdi>
                </p>
              </div>
            ))}
          </div>
        </Sample>
      </div>
    </>
  )
}
