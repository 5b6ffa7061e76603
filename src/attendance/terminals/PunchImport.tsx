/*
 * Turns an exported log, pasted or read from a file, into punches and stores them for one
 * terminal. The text is the single source: it is parsed with the terminal's time offset into
 * lines, the lines without an error become the punches, and the count and span of days beside the
 * button come from the same lines. Saving sends the punches in pieces with a progress line, and
 * only a complete success empties the text.
 */
import { FileUp, Save } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { inPieces } from '../../foundation/backend/inPieces'
import type { AttDevice } from '../../foundation/backend/schema'
import { formText } from '../../foundation/forms/formTexts'
import { StepButton } from '../../foundation/forms/StepButton'
import { failureReason } from '../../foundation/forms/saveMessages'
import { useDirtyForm } from '../../foundation/forms/unsavedGuard'
import { showToast } from '../../foundation/kit/notices/toasts'
import { ProgressLine } from '../../foundation/kit/ProgressLine'
import { inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { sheetFault } from '../../foundation/sheets/sheetFault'
import { daySpan } from '../../foundation/text/daySpan'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { daysRead, parseDeviceLog } from './deviceLog'
import { logOfFile } from './logOfFile'
import { terminalText } from './texts'

interface PunchImportProps {
  devices: readonly AttDevice[]
  onImported: () => void
}

/** Takes in the log that somebody exported from a terminal's own software. */
export function PunchImport({ devices, onImported }: PunchImportProps) {
  const { lang } = useLanguage()
  const [chosen, setChosen] = useState('')
  const [text, setText] = useState('')
  // Null means that no import is running; anything else locks the terminal, the file, the text and
  // the button.
  const [progress, setProgress] = useState<{ done: number; total: number } | null>(null)

  // Until somebody chooses, or if the chosen terminal is no longer in the list, the first one
  // counts. With an empty list this is undefined, and a notice takes the place of the form.
  const device = devices.find(({ id }) => id === chosen) ?? devices.at(0)
  // Parsing follows the deferred text, so typing or pasting a long log isn't held up by it.
  const read = useDeferredValue(text)
  // The offset is part of the reading, so choosing a terminal with another offset parses the same
  // text anew.
  const lines = useMemo(() => parseDeviceLog(read, device?.tz_offset_min), [read, device?.tz_offset_min])
  // Faulty lines are left out of the import but still counted: with 10 lines, 2 of them faulty,
  // the form shows n = 8 and m = 10.
  const valid = useMemo(() => lines.filter(({ err }) => !err), [lines])
  const days = useMemo(() => daysRead(valid, device?.tz_offset_min), [valid, device?.tz_offset_min])

  async function save() {
    if (!device) return
    const total = valid.length
    // `dir` is left out altogether where the log gave none, instead of being sent empty.
    const punches = valid.map(({ user, at, dir }) => (dir ? { user, at, dir } : { user, at }))
    setProgress({ done: 0, total })
    const { answers, error } = await inPieces(
      punches,
      p_punches => supabase.rpc('att_import_punches', { p_device: device.id, p_punches }),
      { onDone: done => setProgress({ done, total }) },
    )
    setProgress(null)
    // Pieces answered before a failure are already stored, so the parent is told even when `error`
    // is set too.
    if (answers.length > 0) onImported()
    // The text stays: what was stored before the failure isn't stored twice.
    if (error) return showToast(fillTemplate(terminalText(lang, 'import_failed'), { why: failureReason(error, lang) }))
    // Each piece brings its own counts, and they are added up: pieces with 500 and 200 inserted
    // give x = 700. A count that an answer lacks adds 0.
    const [x, y, z] = (['inserted', 'duplicates', 'rejected'] as const).map(count =>
      answers.reduce((sum, answer) => sum + (answer[count] ?? 0), 0),
    )
    showToast(fillCounts(terminalText(lang, 'imported'), { x, y, z }), 'success')
    // Reached only when no piece failed. Emptying the text also ends the unsaved state below.
    setText('')
  }

  // A hundred thousand lines are neither drawn nor laid out again (`contain`) for each step of the progress.
  const busy = progress !== null
  useDirtyForm(text !== '', formText(lang, busy ? 'saving' : 'unsaved'))
  // While the text, the language and `busy` stay the same, React gets the same element back and
  // skips the textarea. `busy` stands in the dependencies because it stays true through an import,
  // whereas `progress` is a new object at each step.
  const pasted = useMemo(
    () => (
      <textarea
        data-testid="imp-text"
        dir="ltr"
        rows={8}
        wrap="off"
        aria-label={terminalText(lang, 'log')}
        placeholder={'7\t2026-10-20 08:01:00\n7\t2026-10-20 17:05:00'}
        value={text}
        disabled={busy}
        onChange={({ target }) => setText(target.value)}
        className={`${inputCls} h-48 text-left! font-mono [contain:strict]`}
      />
    ),
    [lang, text, busy],
  )

  // Stands after the last hook, so the hooks run in the same order whether or not there is a
  // terminal.
  if (!device) return <p className="py-6 text-slate-600 text-sm">{terminalText(lang, 'device_first')}</p>
  return (
    <section data-testid="punch-import" className="grid grid-cols-1 gap-3">
      <p className="max-w-prose text-slate-600 text-sm">{terminalText(lang, 'import_hint')}</p>
      <div className="flex flex-wrap items-center gap-3">
        <select
          data-testid="imp-device"
          aria-label={terminalText(lang, 'device')}
          value={device.id}
          disabled={progress !== null}
          onChange={({ target }) => setChosen(target.value)}
          className={`${inputCls} w-auto!`}
        >
          {devices.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
        <label className={`${secondaryBtnCls} has-focus-visible:outline-2`}>
          <FileUp aria-hidden className="size-4" />
          {terminalText(lang, 'file')}
          <input
            type="file"
            data-testid="imp-file"
            accept=".csv,.txt,.dat,.log,.xlsx"
            disabled={progress !== null}
            onChange={async ({ target }) => {
              const [file] = target.files ?? []
              // Without this reset the browser would report no change when the same file is picked
              // again, for instance after it was corrected. The file has to be taken out first,
              // since the reset empties the list.
              target.value = ''
              if (!file) return
              // A failure becomes a toast and null, and null leaves the present text alone.
              const log = await logOfFile(file).catch(error => {
                showToast(sheetFault(error, lang, terminalText(lang, 'unreadable')))
                return null
              })
              // The file's log replaces what was in the field and isn't added to it.
              if (log !== null) setText(log)
            }}
            className="sr-only"
          />
        </label>
      </div>
      {pasted}
      <div className="flex flex-wrap items-center gap-3">
        <StepButton
          testId="imp-go"
          disabled={valid.length === 0 || progress !== null}
          onStep={save}
          look={primaryBtnCls}
        >
          <Save aria-hidden className="size-4" />
          {terminalText(lang, 'save_punches')}
        </StepButton>
        {progress ? (
          <ProgressLine {...progress} text={fillTemplate(terminalText(lang, 'progress'), progress)} />
        ) : (
          lines.length > 0 && (
            <span data-testid="imp-count" className="text-slate-600 text-sm">
              {fillTemplate(terminalText(lang, 'valid'), { n: valid.length, m: lines.length })}
              {days && (
                <>
                  {' · '}
                  <b data-testid="imp-days" className="whitespace-nowrap">
                    {daySpan(days, lang)}
                  </b>
                </>
              )}
            </span>
          )
        )}
      </div>
    </section>
  )
}
