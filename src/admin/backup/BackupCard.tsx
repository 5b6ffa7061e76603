/*
 * Starts a full backup and shows how far it has come. The click only calls `takeBackup`;
 * everything shown afterwards is read from the `backupRun` store, so the card keeps no state of
 * its own.
 */
import type { CompanySettings } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { ProgressLine } from '../../foundation/kit/ProgressLine'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { useStore } from '../../foundation/store'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { backupRun, takeBackup } from './takeBackup'
import { backupText } from './texts'

/** Takes the whole company home as one workbook. */
export function BackupCard({ settings }: { settings: Partial<CompanySettings> }) {
  const { t, lang } = useLanguage()
  // Null means that no backup is running, which enables the button and hides the progress. Since
  // the run is kept outside the card, a card opened midway shows the same progress and can't start
  // a second one. `progress.step` doubles as the key of the text, so each step needs an entry in
  // `backupText`.
  const progress = useStore(backupRun, run => run.progress)
  return (
    <DashCard title={t('backup_title')} testId="backup">
      <p className="mb-4 text-slate-600 text-sm">{t('backup_body')}</p>
      <button
        type="button"
        data-testid="backup-download"
        disabled={progress !== null}
        onClick={() => takeBackup(settings)}
        className={secondaryBtnCls}
      >
        {t('backup_btn')}
      </button>
      {progress && (
        <div className="mt-4 grid gap-2">
          <ProgressLine
            testId="backup-progress"
            done={progress.done}
            total={progress.total}
            text={fillTemplate(backupText(lang, progress.step), {
              done: formatInt(progress.done),
              total: formatInt(progress.total),
            })}
          />
          <p className="text-slate-500 text-xs leading-5">{backupText(lang, 'work_on')}</p>
        </div>
      )}
    </DashCard>
  )
}
