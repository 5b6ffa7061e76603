/*
 * Reads a spreadsheet of people into rows of named values, and builds the sheets for the template
 * and the export. One table of columns serves both directions: its titles head what is written,
 * and the same titles, with other spellings, are recognized when a sheet is read. Columns are
 * found by heading, so their order in a file is free and unknown ones are ignored.
 */
import type { DirectoryEntry } from './directory'
import { normalizeText } from './directory'

/** The columns that a spreadsheet of the directory can have, in the order of the template. */
export const DIRECTORY_COLUMNS = [
  { field: 'employee_id', en: 'Employee ID', ar: 'رقم الموظف', also: ['id', 'الرقم الوظيفي'] },
  { field: 'name', en: 'Employee Name', ar: 'اسم الموظف', also: ['الاسم'] },
  { field: 'department', en: 'Department', ar: 'القسم' },
  { field: 'section', en: 'Section', ar: 'القسم الفرعي' },
  { field: 'job_title', en: 'Job Title', ar: 'المسمى الوظيفي', also: ['job', 'الوظيفة'] },
  { field: 'extension', en: 'Extension', ar: 'التحويلة', also: ['ext'] },
  { field: 'mobile', en: 'Mobile', ar: 'الجوال', also: ['phone', 'رقم الجوال'] },
  { field: 'email', en: 'Email', ar: 'البريد الإلكتروني' },
  { field: 'office', en: 'Office', ar: 'المكتب' },
  { field: 'manager', en: 'Manager', ar: 'المدير المباشر' },
  { field: 'status', en: 'Status', ar: 'الحالة' },
] as const satisfies { field: string; en: string; ar: string; also?: string[] }[]

/**
 * Taken from the table, so a column added there is a valid field at once.
 */
export type DirectoryField = (typeof DIRECTORY_COLUMNS)[number]['field']
export type SheetValues = Partial<Record<DirectoryField, string>>

/**
 * Leads from each accepted heading to its field. Headings are normalized here and in fieldsOf,
 * which is why "MOBILE" finds mobile.
 */
const HEADINGS = new Map<string, DirectoryField>(
  DIRECTORY_COLUMNS.flatMap(({ field, en, ar, ...column }) =>
    [field, en, ar, ...('also' in column ? column.also : [])].map(heading => [normalizeText(heading), field] as const),
  ),
)

export interface SheetRow {
  /** Counted as the file does, its headings being the first. */
  rowNo: number
  values: SheetValues
}

const fieldsOf = (headings: string[]) => headings.map(heading => HEADINGS.get(normalizeText(heading)))

/** The people of a spreadsheet; null when no column has their names. */
export function parseDirectorySheet(sheet: string[][]): SheetRow[] | null {
  // Blank rows go first, so they are never taken for people.
  const filled = sheet.filter(cells => cells.some(cell => cell.trim()))
  // Other programs put a title above the headings.
  const top = filled.findIndex(cells => fieldsOf(cells).includes('name'))
  // The name column is what marks the heading row. A sheet with just "Employee ID" gives null,
  // while one with headings and no people gives an empty list.
  if (top < 0) return null
  const fields = fieldsOf(filled[top])
  const rows = filled.slice(top + 1)
  return rows.map((cells, at) => {
    const values: SheetValues = {}
    fields.forEach((field, column) => {
      // A row can be shorter than the headings; its missing cells become '', the same as empty
      // ones. A column that isn't in the sheet leaves its field undefined.
      if (field) values[field] = (cells[column] ?? '').trim()
    })
    // With the headings on top, the first person gets 0 + 0 + 2 = 2. With one title above them,
    // top is 1 and he gets 3.
    return { rowNo: top + at + 2, values }
  })
}

/**
 * In the order of DIRECTORY_COLUMNS, which the sample row of the template has to follow cell by
 * cell.
 */
const TITLES = DIRECTORY_COLUMNS.map(({ en }) => en)

export const TEMPLATE_NAME = 'NAVO ERP — Internal Directory Import Template.xlsx'

/**
 * The instructions repeat in words what validateDirectoryRow tests, such as 7 to 15 digits and up
 * to 10 characters. Change both together.
 */
export const directoryTemplateSheets = () => [
  {
    name: 'Directory',
    aoa: [
      TITLES,
      [
        'EMP-001',
        'Ahmed Al-Harbi',
        'Sales',
        'Retail',
        'Sales Representative',
        '204',
        '0501234567',
        'ahmed@example.com',
        'B-12',
        'Sara Al-Qahtani',
        'Active',
      ],
    ],
  },
  {
    name: 'Instructions',
    aoa: [
      ['NAVO ERP — Internal Directory Import'],
      [''],
      ['Required', 'Employee Name'],
      [
        'Matching',
        'Rows are matched to existing employees by Employee ID first, then by exact Employee Name. Unmatched rows are reported as "new" and are NOT created unless you tick the option in the import window.',
      ],
      ['Optional', 'Employee ID, Department, Section, Job Title, Extension, Mobile, Email, Office, Manager, Status'],
      ['Mobile', '7–15 digits (05XXXXXXXX or +9665XXXXXXXX)'],
      ['Email', 'name@domain.com'],
      ['Extension', 'Up to 10 characters: digits, letters, - # *'],
      [
        'Status',
        'Active or Inactive — controls only whether the person appears in the directory. It never changes HR employment status.',
      ],
      ['Example', 'See the first sheet (row 2).'],
      [
        'Never import',
        'Salary, ID/iqama/passport numbers, bank or medical data — the directory is communication-only.',
      ],
    ],
  },
]

/**
 * Each cell is picked by the field of its column, so titles and values can't drift apart. The
 * status comes from shown and is written in English words that statusVisible knows, so an exported
 * sheet can be read again.
 */
export const directoryExportSheet = (entries: readonly DirectoryEntry[]) => ({
  name: 'Directory',
  aoa: [
    TITLES,
    ...entries.map(entry =>
      DIRECTORY_COLUMNS.map(({ field }) => (field === 'status' ? (entry.shown ? 'Active' : 'Inactive') : entry[field])),
    ),
  ],
})
