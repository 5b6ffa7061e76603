import { Mic, NotebookPen } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import { GrowingList } from '../GrowingList'
import { NOT_KEPT } from '../keptId'
import { ChoiceChip, NothingHere } from '../listPieces'
import { CARD, FIELD, SECONDARY, ServiceHeader } from '../pieces'
import { StatusMessage } from '../StatusMessage'
import type { ServiceProps } from '../serviceProps'
import { NewNote } from './NewNote'
import { NoteCard } from './NoteCard'
import {
  addNote,
  allNoteTags,
  changeNotes,
  type EmployeeNote,
  inShownOrder,
  loadNotes,
  NOT_ADDED,
  noteMatches,
  savedNotes,
} from './notes'

/** The employee's own notes and reminders, which no one else ever sees. */
export function NotesScreen({ onBack, go }: Pick<ServiceProps, 'onBack' | 'go'>) {
  const [notes, setNotes] = useState(loadNotes)
  const [search, setSearch] = useState('')
  const [tag, setTag] = useState<string | null>(null)
  const [unsaved, setUnsaved] = useState(false)

  // One can ring meanwhile.
  useEffect(() => savedNotes.subscribe(() => setNotes(loadNotes())), [])

  const tags = allNoteTags(notes)
  // The last note of a tag can be deleted while it is chosen.
  const chosenTag = tag !== null && tags.includes(tag) ? tag : null
  const shown = inShownOrder(notes.filter(note => noteMatches(note, search, chosenTag)))

  function add(note: EmployeeNote): string | null {
    const result = addNote(note)
    if (result !== 'added') return NOT_ADDED[result]
    setUnsaved(false)
    return null
  }

  const change = useCallback((id: string, changes: Partial<EmployeeNote> | null) => {
    const next = changeNotes(all =>
      all.flatMap(note => (note.id !== id ? note : changes ? { ...note, ...changes } : [])),
    )
    setNotes(next.notes)
    setUnsaved(!next.saved)
  }, [])

  return (
    <div className="space-y-4">
      <ServiceHeader title="ملاحظاتي ومواعيدي" onBack={onBack}>
        <button type="button" data-testid="open-voice" onClick={() => go('voice')} className={`${SECONDARY} text-sm`}>
          <Mic aria-hidden className="size-4" />
          التسجيلات الصوتية
        </button>
      </ServiceHeader>
      <NewNote onAdd={add} />
      {notes.length > 0 && (
        <section className={`${CARD} space-y-3`}>
          <label className="grid gap-1 text-sm font-medium">
            بحث
            <input
              type="search"
              data-testid="note-search"
              placeholder="ابحث في الملاحظات والوسوم..."
              value={search}
              onChange={event => setSearch(event.target.value)}
              className={FIELD}
            />
          </label>
          {tags.length > 0 && (
            <div className="flex flex-wrap gap-2">
              {tags.map(each => (
                <ChoiceChip
                  key={each}
                  testId={`note-tag-${each}`}
                  chosen={each === chosenTag}
                  onChoose={() => setTag(each === chosenTag ? null : each)}
                >
                  #{each}
                </ChoiceChip>
              ))}
            </div>
          )}
        </section>
      )}
      <StatusMessage m={unsaved ? { ok: false, text: NOT_KEPT } : null} />
      {shown.length === 0 && <NothingHere Icon={NotebookPen}>لا توجد ملاحظات بعد.</NothingHere>}
      <GrowingList rows={shown}>{note => <NoteCard key={note.id} note={note} onChange={change} go={go} />}</GrowingList>
    </div>
  )
}
