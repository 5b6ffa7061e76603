import { Download, Upload } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import type { Employee } from '../../foundation/backend/schema'
import { CheckField } from '../../foundation/forms/CheckField'
import { formText } from '../../foundation/forms/formTexts'
import { StepButton } from '../../foundation/forms/StepButton'
import { useDirtyForm } from '../../foundation/forms/unsavedGuard'
import { showToast } from '../../foundation/kit/notices/toasts'
import { ProgressLine } from '../../foundation/kit/ProgressLine'
import { inputCls, primaryBtnCls, secondaryBtnCls, tableCls } from '../../foundation/kit/theme'
import { downloadFile } from '../../foundation/sheets/download'
import { todayISO } from '../../foundation/text/dates'
import { daySpan } from '../../foundation/text/daySpan'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { DAY_STATES } from '../dayStates'
import { GrowingTable } from '../GrowingTable'
import { attendanceText } from '../texts'
import type { ShiftsInForce } from '../useShiftsInForce'
import { formatClock12h } from '../zoneMath'
import { DaysLeft } from './DaysLeft'
import type { WantedDay } from './daysToSave'
import { attendanceTemplate, type PastedDay, parseAttendanceText } from './parseAttendanceText'
import { ReasonInput } from './ReasonInput'
import { sheetText } from './texts'
import { useSheet } from './useSheet'

type Pasted = PastedDay<Employee>
const COLUMNS = ['employee', 'date', 'in', 'out', 'status'] as const

/** Days that were typed in a spreadsheet, copied from there. */
export function PasteImport({ shifts }: { shifts: ShiftsInForce }) {
  const { lang } = useLanguage()
  const today = todayISO()
  const [text, setText] = useState('')
  const [replace, setReplace] = useState(false)
  const read = useDeferredValue(text)
  useDirtyForm(text !== '', formText(lang, 'unsaved'))
  const { shiftOn, hasLeft } = shifts
  const everybody = shifts.staffSince('')
  const lines = useMemo(
    () => parseAttendanceText(read, everybody, today, shiftOn, hasLeft),
    [read, everybody, today, shiftOn, hasLeft],
  )

  // What is stored of the same days tells which of them exist already.
  const dates = useMemo(() => [...new Set(lines.flatMap(({ date }) => date || []))].sort(), [lines])
  const sheet = useSheet(dates[0] ?? today, dates.at(-1) ?? today, shifts, dates)

  const valid = lines.filter(({ err }) => !err)
  const days = valid.map(({ date }) => date).sort()
  const exists = ({ emp, date }: Pasted) => Boolean(emp && sheet.dayOf(emp, date))

  async function save() {
    // Of two lines for the same day the first one counts, or the last one where lines replace what is there.
    const wanted = new Map<string, WantedDay<Employee>>()
    for (const line of valid) {
      const { emp, date, status, inn, out } = line
      const key = `${emp?.id} ${date}`
      if (emp && (replace || !(exists(line) || wanted.has(key)))) wanted.set(key, { emp, date, status, inn, out })
    }
    const skipped = replace ? 0 : valid.length - wanted.size
    const reason = replace ? sheet.reason.trim() || sheetText(lang, 'import_reason') : ''
    const saved = await sheet.saveDays([...wanted.values()], reason)
    if (saved === 0 && wanted.size > 0) return
    const told = fillCounts(sheetText(lang, 'imported'), { n: saved })
    showToast(told + (skipped > 0 ? fillTemplate(sheetText(lang, 'skipped'), { n: skipped }) : ''), 'success')
    // What is left can be mended and sent again; the rest exists by then.
    if (saved === wanted.size) setText('')
  }

  const clock = (time: string) => formatClock12h(time, lang, '')
  return (
    <div className="grid grid-cols-1 gap-3">
      <p className="max-w-prose text-slate-600 text-sm">{sheetText(lang, 'paste_hint')}</p>
      <textarea
        data-testid="import-text"
        dir="ltr"
        rows={lines.length > 0 ? 4 : 10}
        aria-label={sheetText(lang, 'pasted')}
        placeholder={'E001\t2026-10-23\t0800\t1700'}
        value={text}
        onChange={({ target }) => setText(target.value)}
        className={`${inputCls} text-left! font-mono`}
      />
      <div className="flex flex-wrap items-center gap-3">
        <StepButton
          testId="import-go"
          disabled={valid.length === 0 || sheet.loading || shifts.loading || sheet.saving !== null}
          onStep={save}
          look={primaryBtnCls}
        >
          <Upload aria-hidden className="size-4" />
          {sheetText(lang, 'import')}
        </StepButton>
        <button
          type="button"
          data-testid="import-template"
          onClick={() => downloadFile(attendanceTemplate(today), 'text/csv', 'attendance-template.csv')}
          className={secondaryBtnCls}
        >
          <Download aria-hidden className="size-4" />
          {sheetText(lang, 'template')}
        </button>
        {lines.length > 0 && (
          <>
            <span data-testid="import-count" className="text-slate-600 text-sm">
              {fillTemplate(sheetText(lang, 'valid'), { n: valid.length, m: lines.length })}
              {days.length > 0 && (
                <>
                  {' · '}
                  <b data-testid="import-days" className="whitespace-nowrap">
                    {daySpan({ from: days[0], to: days[days.length - 1] }, lang)}
                  </b>
                </>
              )}
            </span>
            <CheckField
              testId="import-replace"
              label={sheetText(lang, 'replace')}
              checked={replace}
              onChange={setReplace}
            />
            {replace && <ReasonInput sheet={sheet} />}
          </>
        )}
        {sheet.saving && (
          <ProgressLine {...sheet.saving} text={fillTemplate(sheetText(lang, 'saving'), sheet.saving)} />
        )}
      </div>
      <DaysLeft sheet={sheet} />
      {lines.length > 0 && (
        <GrowingTable
          headings={['#', ...COLUMNS.map(key => attendanceText(lang, key)), sheetText(lang, 'note')]}
          rows={lines}
        >
          {line => (
            <tr key={line.line} data-testid={`import-row-${line.line}`} className={line.err ? 'bg-rose-50' : undefined}>
              <td data-part="none" className={`${tableCls.cell} text-center text-slate-600`}>
                {line.line}
              </td>
              <th scope="row" data-part="name" className={tableCls.cell}>
                {line.emp?.name ?? '—'}{' '}
                {line.emp?.employee_code && (
                  <bdi dir="ltr" className="font-normal text-slate-600 text-xs">
                    #{line.emp.employee_code}
                  </bdi>
                )}
              </th>
              <td data-part="figure" className={tableCls.cell}>
                <bdi dir="ltr">{line.date || '—'}</bdi>
              </td>
              <td className={tableCls.cell}>{line.status === 'present' && clock(line.inn)}</td>
              <td className={tableCls.cell}>{line.status === 'present' && clock(line.out)}</td>
              <td className={tableCls.cell}>{DAY_STATES[line.status][lang]}</td>
              <td className={`${tableCls.cell} ${line.err ? 'text-rose-800' : 'text-slate-600'}`}>
                {line.err ? sheetText(lang, `err_${line.err}`) : exists(line) && sheetText(lang, 'exists')}
              </td>
            </tr>
          )}
        </GrowingTable>
      )}
    </div>
  )
}
