/*
 * Shows three figures over the invoice notes, a table that can be narrowed by type, and a window
 * with the notes behind a figure. Two separate states drive it: the filter decides what the table
 * reads, and the opened type decides what the window shows, so a click on a figure leaves the
 * table as it was. Table and window each call useNotePage for themselves.
 */
import { FileMinus, FilePlus, Files, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { ChoiceMenu } from '../../foundation/lists/filters/ChoiceMenu'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { NoteTable } from './NoteTable'
import { type NoteFilter, useNotePage } from './notePages'
import { notesText } from './texts'

/**
 * The order in the menu. Each key is also the key of its label in notesText.
 */
const FILTERS: NoteFilter[] = ['all', 'credit', 'debit']

/** What the figure over the notes of each type is called. */
const FIGURES = { all: 'notes', credit: 'credits', debit: 'debits' } as const

/** The credit and debit notes of all invoices. They are issued in the window of their invoice. */
export function InvoiceNotesMount() {
  const { lang } = useLanguage()
  const [filter, setFilter] = useState<NoteFilter>('all')
  // Undefined while the window is closed.
  const [opened, setOpened] = useState<NoteFilter>()
  const notes = useNotePage(filter)
  const { summary } = notes

  // Without a summary the value is a dash; a count of zero is still shown as a number, since the
  // test is on the summary itself.
  const figure = (type: NoteFilter, icon: LucideIcon, value: string | null) => ({
    id: `notes-${type}`,
    icon,
    label: notesText(lang, FIGURES[type]),
    value: value ?? '—',
    onClick: () => setOpened(type),
  })

  // The window's content is only mounted while a type is opened, so its notes are not asked for
  // before. It is a component of its own because a hook may not be called under a condition.
  return (
    <div data-testid="sales-notes" className="grid grid-cols-1 gap-2">
      <FigureRow
        items={[
          figure('all', Files, summary && formatInt(summary.count)),
          figure('credit', FileMinus, summary && SAR(summary.credit)),
          figure('debit', FilePlus, summary && SAR(summary.debit)),
        ]}
      />
      <NoteTable
        id="notes"
        notes={notes}
        filters={[[notesText(lang, 'type'), filter === 'all' ? '' : notesText(lang, filter)]]}
        toolbar={
          <ChoiceMenu
            label={notesText(lang, 'type')}
            options={FILTERS.map(key => ({ key, label: notesText(lang, key) }))}
            selected={filter}
            onSelect={setFilter}
            testId="notes-type"
          />
        }
      />
      <Notice tone="info">{notesText(lang, 'issued_from')}</Notice>
      <Modal
        open={Boolean(opened)}
        wide
        title={opened && notesText(lang, FIGURES[opened])}
        onClose={() => setOpened(undefined)}
      >
        {opened && <NotesBehind type={opened} />}
      </Modal>
    </div>
  )
}

/** The notes that a figure counts. */
const NotesBehind = ({ type }: { type: NoteFilter }) => <NoteTable id="notes-behind" notes={useNotePage(type)} brief />
