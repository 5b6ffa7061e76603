import type { SupabaseClient } from '@supabase/supabase-js'
import type { Database } from '../../foundation/backend/schema'
import { writeWorkbook } from '../../foundation/sheets/workbook/writeWorkbook'
import { readTables } from './readTables'
import type { BackupMeta } from './sheetSpec'
import { EXTRA_TABLES, MAIN_BACKUP_TABLES } from './tables'
import { buildBackupWorkbook } from './workbook'

/** How far a backup is: how many records were read or written, out of how many. */
export interface BackupProgress {
  step: 'reading' | 'writing'
  done: number
  total: number
}

export interface BackupFile {
  file: Blob
  /** Records on all sheets. */
  total: number
  /** The names of the sheets that lack something. */
  incomplete: string[]
}

export interface BackupRequest {
  /** The id of the company whose rows are taken along. */
  tenant: string
  meta: BackupMeta
}

/** Takes the whole company home: reads its tables and writes the workbook. */
export async function generateBackupFile(
  client: SupabaseClient<Database>,
  { tenant, meta }: BackupRequest,
  tell: (progress: BackupProgress) => void = () => {},
): Promise<BackupFile> {
  const names = [...Object.values(MAIN_BACKUP_TABLES), ...EXTRA_TABLES.map(([table]) => table)]
  const tables = await readTables(client, tenant, names, (done, total) => tell({ step: 'reading', done, total }))
  const { sheets, total, incomplete } = buildBackupWorkbook(tables, meta)
  const file = await writeWorkbook(sheets, {
    title: 'NAVO ERP Full Backup',
    company: meta.company,
    creator: 'NAVO ERP v3',
    onProgress: done => tell({ step: 'writing', done: Math.min(done, total), total }),
  })
  return { file, total, incomplete }
}
