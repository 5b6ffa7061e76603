/*
 * Edits the lines of a draft without holding any of them: the parent owns the array, and each
 * keystroke, removal or addition hands it a complete new one through onChange. Figures pass
 * through typedFigure on the way, so the draft holds cleaned text, not numbers. Lines are found by
 * object identity, so the parent must pass back the very objects it was given.
 */
import { Trash2 } from 'lucide-react'
import { FIELD, SECONDARY } from '../pieces'
import { type DraftLine, newLine, typedFigure } from './requestDraft'

interface RequestLinesProps {
  lines: DraftLine[]
  /**
   * Receives the whole list, which may be empty after the last line is removed. The old array and
   * its lines are not changed.
   */
  onChange: (lines: DraftLine[]) => void
  /** What it may cost is asked, too. */
  priced: boolean
  /** Lines can be added by hand. */
  growing: boolean
}

/** What is asked for, line by line. */
export function RequestLines({ lines, onChange, priced, growing }: RequestLinesProps) {
  const field = (line: DraftLine, name: 'description' | 'qty' | 'est_price', label: string) => {
    // Only the description is free text. It is locked when the line has a code, since the name
    // then belongs to a stock item; quantity and price stay editable.
    const isText = name === 'description'
    return (
      <input
        aria-label={label}
        data-testid={`line-${name}`}
        placeholder={label}
        inputMode={isText ? undefined : 'decimal'}
        maxLength={120}
        readOnly={isText && Boolean(line.code)}
        value={line[name]}
        onChange={event => {
          const value = isText ? event.target.value : typedFigure(event.target.value)
          // Only the edited line is copied. The copy keeps its id, which is the React key, so the
          // input keeps its focus while typing.
          onChange(lines.map(other => (other === line ? { ...line, [name]: value } : other)))
        }}
        className={`${FIELD} read-only:bg-slate-100 ${isText ? 'min-w-full' : 'min-w-0 flex-1'}`}
      />
    )
  }
  return (
    <div className="grid grid-cols-1 gap-3">
      {lines.map(line => (
        <div key={line.id} className="flex flex-wrap items-center gap-2 rounded-xl bg-slate-50 p-2">
          {field(line, 'description', 'البند')}
          {field(line, 'qty', 'الكمية')}
          {priced && field(line, 'est_price', 'السعر')}
          <button
            type="button"
            aria-label="حذف"
            onClick={() => onChange(lines.filter(other => other !== line))}
            className="grid size-11 shrink-0 place-content-center rounded-xl text-rose-700"
          >
            <Trash2 aria-hidden className="size-5" />
          </button>
        </div>
      ))}
      {growing && (
        <button
          type="button"
          data-testid="line-add"
          onClick={() => onChange([...lines, newLine()])}
          className={SECONDARY}
        >
          إضافة بند
        </button>
      )}
    </div>
  )
}
