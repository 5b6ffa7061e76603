import { heightOf } from '../../foundation/sheets/workbook/rowHeight'
import type { Look, Sheet, SheetRow } from '../../foundation/sheets/workbook/sheet'
import { type MeasuredSheet, totalFormula } from './dataSheet'
import { centred, LOOKS, striped } from './looks'
import type { TableStatus } from './readTables'
import { BACKUP_COLOURS, type BackupMeta, COLUMN_TYPES, type ColumnType, headerOf } from './sheetSpec'

const { navyDark, white, muted, amber, amberText, navy } = BACKUP_COLOURS

const frame = { tab: navyDark, rightToLeft: true, gridLines: false, page: { landscape: true } }
const EMPTY: SheetRow = { cells: [] }

const money: Look = { ...LOOKS.value, format: COLUMN_TYPES.money.format, wrap: false }
const count: Look = { ...LOOKS.value, ...centred, format: '#,##0' }

/** Looks for the rows of a list, every second one striped. */
const alternating = (...looks: Look[]) => {
  const pair = [looks, looks.map(striped)]
  return (place: number) => pair[place % 2]
}

/** English at the end of an Arabic line keeps its last mark behind it. */
const sentence = (text: string) => `${text}\u200e`

// What the backup is -------------------------------------------------------------------------------------------------

const WARNING =
  '⚠ تنبيه: تعذّر تحميل بعض الجداول وقت التصدير، فقد تكون أوراقها ناقصة — أعد التصدير بعد التأكد من الاتصال. / Some tables could not be loaded at export time; the sheets marked below may be incomplete — retry the export once the connection is restored.'

const isIncomplete = (sheets: MeasuredSheet[]) => sheets.some(({ status }) => status !== 'ok')
const warning = (width: number): SheetRow => ({
  cells: [sentence(WARNING)],
  looks: {
    font: { bold: true, colour: amberText },
    fill: amber,
    horizontal: 'right',
    vertical: 'middle',
    direction: 'rtl',
    wrap: true,
  },
  height: 62,
  merged: [1, width],
})

const WHY_INCOMPLETE: Record<TableStatus, string | null> = {
  ok: null,
  failed: 'تعذّر تحميل الجدول وقت التصدير / Table failed to load at export time',
  hidden: 'لا تشمل صلاحياتك كل سجلات الجدول / You may not read all of its records',
  mismatch: 'تغيّر الجدول أثناء التصدير / The table kept changing during the export',
  cut: 'بعض المحتوى أكبر مما تتسع له الورقة / Some of it is more than a sheet holds',
}

const NOTES = [
  '• كل ورقة بيانات: شريط عنوان بترويسة المنشأة (الصفان 1-2)، ثم رأس الجدول الثنائي اللغة في الصف 4، ثم السجلات، ثم صف إجماليات حيّ في النهاية. للاستيراد الآلي تجاهل الصفوف 1-3 وصف الإجماليات الأخير. / Each data sheet: company title band (rows 1-2), bilingual header at row 4, records, then a live totals row. For automated import skip rows 1-3 and the last totals row.',
  '• المبالغ بالريال السعودي (SAR) كأرقام حقيقية، والتواريخ بصيغة yyyy-mm-dd. / Amounts are numeric SAR values; dates are real Excel dates (yyyy-mm-dd).',
  '• المستندات الملغاة مشطوبة، ولا تدخل في أي مجموع. / Cancelled documents are struck through, and no total counts them.',
  '• أوراق X تحمل الجداول كما هي مخزّنة، بكل حقولها، ومنها جداول الأوراق 1 إلى 10. / The X sheets hold the tables as they are stored, with all of their fields, also those of sheets 1 to 10.',
  '• الورقة الأخيرة Schema تربط كل رأس بمفتاح الحقل ونوعه. / The final "Schema" sheet maps every header to its field key and type.',
  '• لا تتضمن النسخة أرقام PIN أو بيانات دخول الموظفين أو صورهم. / PINs, employee login data and photos are intentionally excluded.',
]

function* infoRows(sheets: MeasuredSheet[], meta: BackupMeta): Generator<SheetRow> {
  const all: SheetRow['merged'] = [1, 4]
  yield {
    cells: ['NAVO ERP — النسخة الاحتياطية الكاملة / Full Backup (SAR Backup Matrix)'],
    looks: { ...LOOKS.title, font: { ...LOOKS.title.font, size: 16 } },
    height: 40,
    merged: all,
  }
  yield EMPTY

  const items = [
    ['المنشأة / Company', meta.company],
    ['الرقم الضريبي / VAT No', meta.vatNo],
    ['السجل التجاري / CR No', meta.crNo],
    ['العنوان / Address', meta.address],
    ['البريد الإلكتروني للحساب / Account Email', meta.email],
    ['تاريخ ووقت التصدير / Exported At (KSA)', meta.exportedAt],
    ['العملة / Currency', 'SAR'],
    ['إصدار النظام / App Version', meta.appVersion],
  ]
  for (const [label, value] of items) {
    yield { cells: [label, value || '—'], looks: [LOOKS.label, LOOKS.value, LOOKS.value, LOOKS.value], merged: [2, 4] }
  }
  yield EMPTY

  if (isIncomplete(sheets)) {
    yield warning(4)
    yield EMPTY
  }

  yield { cells: ['الورقة / Sheet', 'عدد السجلات / Records', 'الحالة / Status', 'ملاحظة / Note'], looks: LOOKS.heading }
  const state: Look = { ...LOOKS.value, ...centred }
  const whole = alternating(LOOKS.words, count, state, LOOKS.words)
  const partly = alternating(LOOKS.words, count, { ...state, font: { bold: true, colour: amberText } }, LOOKS.words)
  for (const [place, { name, count, status }] of sheets.entries()) {
    const missing = WHY_INCOMPLETE[status]
    yield {
      cells: [name, count, missing ? 'غير مكتمل / Incomplete' : 'مكتمل / OK', missing],
      looks: missing ? partly(place) : whole(place),
      height: heightOf(missing ?? '', 46),
    }
  }
  yield EMPTY
  yield EMPTY

  yield {
    cells: [sentence('ملاحظات للاستيراد في أنظمة أخرى / Notes for importing into other systems:')],
    looks: { ...LOOKS.note, font: { bold: true, colour: navyDark } },
    height: 20,
    merged: all,
  }
  for (const text of NOTES)
    yield { cells: [sentence(text)], looks: LOOKS.note, height: 4 + heightOf(text, 110), merged: all }
}

export const infoSheet = (sheets: MeasuredSheet[], meta: BackupMeta): Sheet => ({
  ...frame,
  name: '0 معلومات - Info',
  widths: [46, 22, 24, 46],
  rows: infoRows(sheets, meta),
})

// What it comes to ---------------------------------------------------------------------------------------------------

const TOTALS_NOTE =
  'المجاميع لا تشمل المستندات الملغاة؛ وهي صيغ SUBTOTAL تستجيب للفلترة في الورقة المعنية. / Totals leave out cancelled documents and react to filters on that sheet.'

const SUMMARY_WIDTH = 5
/** Of the column that names others. */
const COLUMN_WIDTH = 36

const band = (text: string, size: number, colour: string): SheetRow => ({
  cells: [text],
  looks: { font: { size, bold: true, colour: white }, fill: colour, ...centred },
  height: size + 14,
  merged: [1, SUMMARY_WIDTH],
})

const sumOf = (type: ColumnType): Look => ({ ...money, font: { bold: true }, format: COLUMN_TYPES[type].format })

/** Figures with their names. */
type Figures = [label: string, value: number][]

function* summaryRows(
  sheets: MeasuredSheet[],
  figures: Figures,
  counts: Figures,
  meta: BackupMeta,
): Generator<SheetRow> {
  const all: SheetRow['merged'] = [1, SUMMARY_WIDTH]
  const identity = [
    meta.vatNo && `الرقم الضريبي / VAT: ${meta.vatNo}`,
    meta.crNo && `السجل التجاري / CR: ${meta.crNo}`,
    meta.phone && `هاتف: ${meta.phone}`,
    meta.address,
  ]
  yield {
    cells: [meta.company],
    looks: { font: { size: 20, bold: true, colour: navyDark }, ...centred },
    height: 40,
    merged: all,
  }
  yield {
    cells: [identity.filter(Boolean).join('   |   ')],
    looks: { font: { size: 10, colour: muted }, ...centred },
    merged: all,
  }
  yield band('الملخص التنفيذي للنسخة الاحتياطية / Executive Summary', 13, navy)
  yield { cells: [`تاريخ التصدير / Exported: ${meta.exportedAt}`], looks: LOOKS.about, merged: all }
  yield isIncomplete(sheets) ? warning(SUMMARY_WIDTH) : EMPTY

  yield { cells: ['المؤشر / Indicator', 'القيمة بالـ SAR / Value'], looks: [LOOKS.heading, LOOKS.heading] }
  const figure = alternating({ ...LOOKS.label, fill: undefined }, money)
  for (const [place, cells] of figures.entries()) yield { cells, looks: figure(place) }
  yield EMPTY

  yield { cells: ['الإحصاء / Count', 'العدد / Number'], looks: [LOOKS.countHeading, LOOKS.countHeading] }
  for (const cells of counts) yield { cells, looks: [LOOKS.words, count] }
  yield EMPTY

  yield band('مجاميع الأوراق (صيغ حيّة) / Live sheet totals', 12, navyDark)
  yield {
    cells: [sentence(TOTALS_NOTE)],
    looks: { font: { size: 9, italic: true, colour: muted }, ...centred, wrap: true },
    height: 28,
    merged: all,
  }
  yield {
    cells: ['الورقة / Sheet', 'العمود / Column', 'المجموع / Total', 'عدد السجلات / Rows'],
    looks: [LOOKS.heading, LOOKS.heading, LOOKS.heading, LOOKS.heading],
  }
  const link: Look = { ...LOOKS.words, font: { colour: navy, underline: true } }
  const amounts = alternating(link, LOOKS.words, sumOf('money'), count)
  const quantities = alternating(link, LOOKS.words, sumOf('qty'), count)
  let place = 0
  for (const sheet of sheets) {
    for (const [column, sum] of sheet.sums.entries()) {
      if (sum === null) continue
      const { type } = sheet.columns[column]
      const header = headerOf(sheet.columns[column])
      const total = { formula: totalFormula(sheet, column, true), result: sum }
      yield {
        cells: [{ text: sheet.name, sheet: sheet.name }, header, total, sheet.count],
        looks: (type === 'qty' ? quantities : amounts)(place++),
        height: heightOf(header, COLUMN_WIDTH),
      }
    }
  }
}

export const summarySheet = (sheets: MeasuredSheet[], figures: Figures, counts: Figures, meta: BackupMeta): Sheet => ({
  ...frame,
  name: '0b ملخص تنفيذي - Summary',
  widths: [44, COLUMN_WIDTH, 24, 24, 24],
  rows: summaryRows(sheets, figures, counts, meta),
  ...(meta.logo && { image: { source: meta.logo, left: 31, top: 8, width: 70, height: 70 } }),
})

// What its columns mean ----------------------------------------------------------------------------------------------

function* schemaRows(sheets: MeasuredSheet[]): Generator<SheetRow> {
  yield {
    cells: [
      'الورقة / Sheet',
      'الرأس بالعربية / Arabic Header',
      'الرأس بالإنجليزية / English Header',
      'مفتاح الحقل / Field Key',
      'النوع / Type',
      'التنسيق / Format',
    ],
    looks: LOOKS.heading,
    height: 30,
  }
  for (const { name, columns } of sheets) {
    for (const { ar, en, key, type } of columns) {
      const { named, format } = COLUMN_TYPES[type]
      yield { cells: [name, ar, en, key, named, format], looks: LOOKS.value }
    }
  }
}

export const schemaSheet = (sheets: MeasuredSheet[]): Sheet => ({
  name: 'Z مخطط الحقول - Schema',
  tab: muted,
  widths: [34, 36, 32, 22, 14, 22],
  rows: schemaRows(sheets),
  rightToLeft: true,
  gridLines: false,
  frozenRows: 1,
  filter: `A1:F${1 + sheets.reduce((sum, { columns }) => sum + columns.length, 0)}`,
})
