import type { Lang } from '../text/language'
import { moduleTexts } from '../text/moduleTexts'
import { SpreadsheetError } from './sheetRows'

const sheetText = moduleTexts({
  xls_unsupported: [
    'صيغة .xls القديمة غير مدعومة — احفظ الملف بصيغة .xlsx أو .csv ثم أعد الرفع',
    'The old .xls format isn’t supported — save the file as .xlsx or .csv and upload it again',
  ],
  too_large: ['الملف أكبر من 10 ميغابايت', 'The file is larger than 10 MB'],
  too_many_rows: ['في الملف أكثر من 50,000 سطر', 'The file has more than 50,000 rows'],
})

/** Why a spreadsheet wasn't read. `unreadable` is for what only its screen can word, by the files that it takes. */
export function sheetFault(error: unknown, lang: Lang, unreadable: string): string {
  const code = error instanceof SpreadsheetError ? error.code : undefined
  return code && code !== 'bad_type' && code !== 'empty' ? sheetText(lang, code) : unreadable
}
