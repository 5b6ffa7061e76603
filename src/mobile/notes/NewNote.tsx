import { Paperclip } from 'lucide-react'
import { useState } from 'react'
import { addDays, todayISO } from '../../foundation/text/dates'
import { toLatinDigits } from '../../foundation/text/numbers'
import { CARD, DateTextInput, FIELD, PRIMARY, SECONDARY } from '../pieces'
import { StatusMessage } from '../StatusMessage'
import { listScans, type ScanDocument } from '../scanner/scans'
import { useDraft } from '../useDraft'
import { checklistFromText, type EmployeeNote, NOTE_COLOURS, NOTE_LENGTH, type NoteColour, newNote } from './notes'
import { parseReminderTime, riyadhInstant } from './reminderTime'

const TOLERANCE_MS = 60_000

interface NewNoteProps {
  /** Gives why the note wasn't kept. */
  onAdd: (note: EmployeeNote) => string | null
}

const EMPTY = { text: '', date: '', time: '', color: '' as NoteColour, isList: false, docs: [] as EmployeeNote['docs'] }

export function NewNote({ onAdd }: NewNoteProps) {
  const { draft, write, clear } = useDraft('note', () => EMPTY)
  const [noReminder, setNoReminder] = useState(false)
  const [scans, setScans] = useState<ScanDocument[] | null>(null)
  const [fault, setFault] = useState<string | null>(null)
  const [mayAsk, setMayAsk] = useState(() => 'Notification' in window && Notification.permission === 'default')

  const { text, date, time, color, isList, docs } = draft
  const change = (changes: Partial<typeof EMPTY>) => write({ ...draft, ...changes })
  const guess = !date && !time && !noReminder ? parseReminderTime(text) : null

  function save() {
    const due = date || time ? riyadhInstant(date, time) : (guess?.due ?? null)
    if ((date || time) && !due) {
      return setFault('اكتب التاريخ بصيغة 2026-10-25 والوقت بصيغة 09:30، أو اتركهما فارغين.')
    }
    if (due && Date.parse(due) < Date.now() - TOLERANCE_MS) return setFault('وقت التذكير مضى. اختر وقتاً قادماً.')
    const items = isList ? checklistFromText(text) : []
    const reason = onAdd(newNote(text, due, { color, docs, items: items.length > 0 ? items : null }))
    setFault(reason)
    if (reason) return
    clear()
    setNoReminder(false)
    setScans(null)
  }

  const toggleScans = () => (scans ? setScans(null) : listScans().then(setScans, () => {}))
  const toggleDoc = ({ id, name }: ScanDocument) =>
    change({ docs: docs.some(doc => doc.id === id) ? docs.filter(doc => doc.id !== id) : [...docs, { id, name }] })

  return (
    <section className={`${CARD} space-y-3`}>
      <label className="grid gap-1 font-semibold">
        ملاحظة جديدة
        <textarea
          data-testid="note-text"
          rows={3}
          maxLength={NOTE_LENGTH}
          placeholder="اكتب ما تريد تذكّره..."
          value={text}
          onChange={event => change({ text: event.target.value })}
          className={`${FIELD} font-normal`}
        />
      </label>
      {guess && (
        <p
          data-testid="note-guess"
          className="flex flex-wrap items-center gap-x-3 rounded-xl bg-brand-soft px-3 text-sm text-brand-dark"
        >
          <span>
            سأذكّرك: <bdi dir="ltr">{guess.label}</bdi>
          </span>
          <button type="button" onClick={() => setNoReminder(true)} className="min-h-11 underline">
            بدون تذكير
          </button>
        </p>
      )}
      <StatusMessage m={fault === null ? null : { ok: false, text: fault }} />
      <button
        type="button"
        data-testid="note-add"
        disabled={!text.trim()}
        onClick={save}
        className={`${PRIMARY} w-full`}
      >
        حفظ الملاحظة
      </button>

      <div className="grid grid-cols-2 gap-3">
        <DateTextInput label="تاريخ التذكير" value={date} onChange={next => change({ date: next })} />
        <TimeField value={time} onChange={next => change({ time: next })} />
        <button type="button" onClick={() => change({ date: todayISO() })} className={SECONDARY}>
          اليوم
        </button>
        <button type="button" onClick={() => change({ date: addDays(1), time: time || '09:00' })} className={SECONDARY}>
          غداً
        </button>
      </div>
      <div className="flex flex-wrap items-center gap-3">
        <label className="flex min-h-11 grow items-center gap-3 text-sm">
          <input
            type="checkbox"
            data-testid="note-check"
            checked={isList}
            onChange={event => change({ isList: event.target.checked })}
            className="size-5 accent-brand"
          />
          قائمة مهام (كل سطر بند)
        </label>
        <Colours chosen={color} onChoose={next => change({ color: next })} />
      </div>
      <button type="button" data-testid="note-attach" onClick={toggleScans} className={`${SECONDARY} w-full`}>
        <Paperclip aria-hidden className="size-4" />
        إرفاق مستند ممسوح
      </button>
      {scans && (
        <div data-testid="note-docs" className="grid gap-2">
          {scans.length === 0 && (
            <p className="text-sm text-slate-600">لا توجد مستندات ممسوحة. استخدم «الماسح الضوئي» من الخدمات أولاً.</p>
          )}
          {scans.map(scan => (
            <label key={scan.id} data-testid="note-doc-pick" className="flex min-h-11 items-center gap-3 text-sm">
              <input
                type="checkbox"
                checked={docs.some(({ id }) => id === scan.id)}
                onChange={() => toggleDoc(scan)}
                className="size-5 shrink-0 accent-brand"
              />
              <span className="min-w-0 truncate">{scan.name}</span>
            </label>
          ))}
        </div>
      )}
      {docs.length > 0 && (
        <p data-testid="note-picked" className="text-sm text-slate-600">
          مرفق: {docs.map(({ name }) => name).join('، ')}
        </p>
      )}
      <p className="text-xs leading-5 text-slate-600">
        ملاحظاتك محفوظة على هاتفك فقط، ولا يراها أحد في الشركة. يظهر التنبيه عند فتح التطبيق في الموعد.
      </p>
      {mayAsk && (
        <button
          type="button"
          onClick={() => Notification.requestPermission().finally(() => setMayAsk(false))}
          className={`${SECONDARY} w-full`}
        >
          السماح بإشعارات الهاتف للتذكير
        </button>
      )}
    </section>
  )
}

/** A time as it is typed on a keypad: the colon comes by itself. */
function TimeField({ value, onChange }: { value: string; onChange: (time: string) => void }) {
  function type(typed: string) {
    const time = toLatinDigits(typed).replace(/[^\d:]/g, '')
    onChange(/^\d\d$/.test(time) && time.length > value.length ? `${time}:` : time)
  }
  return (
    <label className="grid gap-1 text-sm font-medium">
      الوقت
      <input
        dir="ltr"
        inputMode="numeric"
        placeholder="HH:MM"
        maxLength={5}
        value={value}
        onChange={event => type(event.target.value)}
        className={FIELD}
      />
    </label>
  )
}

const COLOUR_NAMES: Record<NoteColour, string> = {
  '': 'بدون لون',
  yellow: 'لون أصفر',
  blue: 'لون أزرق',
  green: 'لون أخضر',
  pink: 'لون وردي',
}

function Colours({ chosen, onChoose }: { chosen: NoteColour; onChoose: (colour: NoteColour) => void }) {
  return (
    <div className="flex flex-wrap gap-1">
      {(Object.keys(NOTE_COLOURS) as NoteColour[]).map(key => (
        <button
          key={key}
          type="button"
          data-testid={`note-color-${key || 'none'}`}
          aria-label={COLOUR_NAMES[key]}
          aria-pressed={key === chosen}
          onClick={() => onChoose(key)}
          className="grid size-11 place-content-center"
        >
          <span
            style={{ background: NOTE_COLOURS[key] }}
            className={`size-8 rounded-full border ${key === chosen ? 'border-brand ring-2 ring-brand' : 'border-slate-400'}`}
          />
        </button>
      ))}
    </div>
  )
}
