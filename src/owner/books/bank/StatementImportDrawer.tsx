import { useCallback, useMemo, useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import { useTypedText } from '../../../foundation/backend/serverPages'
import { ChoiceSelect } from '../../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { Form } from '../../../foundation/forms/Form'
import { SuggestInput } from '../../../foundation/forms/SuggestInput'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { Modal } from '../../../foundation/kit/dialogs/Modal'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { inputCls } from '../../../foundation/kit/theme'
import { readLocalJson, writeLocalJson } from '../../../foundation/remember'
import { readFirstSheet } from '../../../foundation/sheets/readFirstSheet'
import { sheetFault } from '../../../foundation/sheets/sheetFault'
import { SpreadsheetError } from '../../../foundation/sheets/sheetRows'
import { underHeadings } from '../../../foundation/sheets/statementSheet'
import { fillCounts } from '../../../foundation/text/fillCounts'
import { useLanguage } from '../../../foundation/text/language'
import { apart, ltr } from '../../../foundation/text/ltr'
import { formatAmount, formatInt } from '../../../foundation/text/numbers'
import { useEntryId } from '../../useEntryId'
import { booksChanged, useBookFigures } from '../useBooks'
import {
  type DateOrder,
  detectHeaderRow,
  guessColumnMapping,
  readStatementLines,
  STATEMENT_FIELDS,
  type StatementColumnMapping,
  type StatementLine,
} from './readStatement'
import { DATE_ORDERS, FIELD_NAMES, importText, SOURCES } from './texts'

/** What mostly stays the same for the next file. */
export interface ImportChoices {
  source: keyof typeof SOURCES
  dateOrder: DateOrder
}

interface ReadFile {
  chosen: File
  rows: string[][]
  headerRow: number
  mapping: StatementColumnMapping
}

interface StatementImportProps {
  /** Names of accounts and providers, for who types one. */
  accounts: string[]
  choices: ImportChoices
  onChoices: (choices: ImportChoices) => void
  onDone: (statement: string) => void
  onClose: () => void
}

const mappingKey = (account: string) => `acc_bank_map_${account.trim()}`

/** In which columns the account's last file had its fields. */
function loadStatementMapping(account: string): StatementColumnMapping | null {
  const kept = readLocalJson<Partial<StatementColumnMapping> | null>(mappingKey(account), null)
  const whole = STATEMENT_FIELDS.every(field => Number.isInteger(kept?.[field]))
  return whole ? (kept as StatementColumnMapping) : null
}

/** Takes in a statement as the bank or the provider made it, once the operator sees that it is read rightly. */
export function StatementImportDrawer({ accounts, choices, onChoices, onDone, onClose }: StatementImportProps) {
  const { lang } = useLanguage()
  const [account, setAccount] = useState('')
  const [file, setFile] = useState<ReadFile>()
  const idOf = useEntryId()
  const typed = useTypedText(account) ?? ''
  const { source } = choices
  const read = useMemo(
    () => file && readStatementLines(file.rows, { ...file, ...choices, account: typed }),
    [file, choices, typed],
  )

  const suggest = useCallback(
    (text: string) => {
      const sought = text.trim().toLowerCase()
      return accounts.filter(name => name.toLowerCase().includes(sought)).map(value => ({ value }))
    },
    [accounts],
  )

  async function readFile(input: HTMLInputElement) {
    const chosen = input.files?.[0]
    if (!chosen) return
    try {
      const rows = await readFirstSheet(chosen, { asText: true, report: true })
      const headerRow = detectHeaderRow(rows)
      const mapping = loadStatementMapping(account) ?? guessColumnMapping(underHeadings(rows, headerRow).headings)
      setFile({ chosen, rows, headerRow, mapping })
    } catch (error) {
      const old = error instanceof SpreadsheetError && error.code === 'xls_unsupported'
      showToast(old ? importText(lang, 'xls_unsupported') : sheetFault(error, lang, importText(lang, 'unreadable')))
      // The file that was read before stays, and the field names it again.
      const before = new DataTransfer()
      if (file) before.items.add(file.chosen)
      input.files = before.files
    }
  }

  async function save() {
    if (!file) return false
    const { chosen, mapping } = file
    const { lines } = readStatementLines(file.rows, { ...file, ...choices, account })
    const statement = { source, account_label: account, file_name: chosen.name, mapping }
    const id = idOf([statement, lines.length])
    const { data, error } = await supabase.rpc('platform_bank_import', {
      p_statement: { id, ...statement },
      p_lines: lines,
    })
    if (error) tellFailure(error)
    if (error || !data) return false
    writeLocalJson(mappingKey(account), mapping)
    showToast(fillCounts(importText(lang, 'imported'), { n: formatInt(data) }), 'success')
    booksChanged()
    onDone(id)
  }

  return (
    <Modal open size="sheet" wide testId="bank-import-drawer" title={importText(lang, 'title')} onClose={onClose}>
      <Form
        id="bi"
        saveTestId="bi-run"
        recordName={null}
        saveLabel={importText(lang, 'import')}
        incomplete={!file}
        check={() => {
          if (!account.trim()) return importText(lang, 'no_account')
          return read?.lines.length ? null : importText(lang, 'no_new_lines')
        }}
        onSave={save}
      >
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={importText(lang, 'source')}>
            <ChoiceSelect
              data-testid="bi-source"
              choices={SOURCES}
              value={source}
              onChoose={source => onChoices({ ...choices, source })}
            />
          </FieldLabel>
          <FieldLabel label={importText(lang, 'account')}>
            <SuggestInput dir="auto" data-testid="bi-account" value={account} onText={setAccount} suggest={suggest} />
          </FieldLabel>
        </div>
        <FieldLabel label={importText(lang, 'file')}>
          <input
            type="file"
            accept=".csv,.xlsx"
            data-testid="bi-file"
            onChange={({ target }) => readFile(target)}
            className={inputCls}
          />
        </FieldLabel>
        {file && read && (
          <>
            <ColumnChoices file={file} onFile={setFile} choices={choices} onChoices={onChoices} />
            <Preview account={typed} lines={read.lines} invalid={read.errors.length} />
          </>
        )}
      </Form>
    </Modal>
  )
}

interface ColumnChoicesProps extends Pick<StatementImportProps, 'choices' | 'onChoices'> {
  file: ReadFile
  onFile: (file: ReadFile) => void
}

/** Where the headings stand, and which column holds what. */
function ColumnChoices({ file, onFile, choices, onChoices }: ColumnChoicesProps) {
  const { lang } = useLanguage()
  const { rows, headerRow, mapping } = file
  const { headings } = underHeadings(rows, headerRow)

  function chooseHeaderRow(number: number) {
    const headerRow = Math.max(0, Math.trunc(number) - 1)
    onFile({ ...file, headerRow, mapping: guessColumnMapping(underHeadings(rows, headerRow).headings) })
  }
  return (
    <div data-testid="bi-map" className="grid grid-cols-2 gap-x-4 sm:grid-cols-3">
      <FieldLabel label={importText(lang, 'header_row')}>
        <input
          type="number"
          min={1}
          data-testid="bi-header"
          value={headerRow + 1}
          onChange={({ target }) => chooseHeaderRow(target.valueAsNumber || 1)}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={importText(lang, 'date_order')}>
        <ChoiceSelect
          data-testid="bi-order"
          choices={DATE_ORDERS}
          value={choices.dateOrder}
          onChoose={dateOrder => onChoices({ ...choices, dateOrder })}
        />
      </FieldLabel>
      {STATEMENT_FIELDS.map(field => (
        <FieldLabel key={field} label={FIELD_NAMES[field][lang]}>
          <select
            data-testid={`bi-col-${field}`}
            value={mapping[field]}
            onChange={({ target }) => onFile({ ...file, mapping: { ...mapping, [field]: Number(target.value) } })}
            className={inputCls}
          >
            <option value={-1}>—</option>
            {headings.map((heading, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two columns can have the same heading
              <option key={at} value={at}>
                {heading.trim() || `#${at + 1}`}
              </option>
            ))}
          </select>
        </FieldLabel>
      ))}
    </div>
  )
}

/** How many lines the file has, how many of them no other file brought, and how the first ones are read. */
function Preview({ account, lines, invalid }: { account: string; lines: StatementLine[]; invalid: number }) {
  const { lang } = useLanguage()
  const days = useMemo(() => lines.map(({ line_date }) => line_date).sort(), [lines])
  const { figures: stored } = useBookFigures(
    'platform_bank_hashes',
    days.length > 0 ? { p_account: account, p_from: days[0], p_to: days[days.length - 1] } : null,
  )
  const fresh = useMemo(() => {
    const known = new Set(stored)
    return lines.filter(({ hash }) => !known.has(hash)).length
  }, [lines, stored])
  const counts = { n: formatInt(lines.length), m: stored || lines.length === 0 ? formatInt(fresh) : '…' }
  return (
    <div data-testid="bi-preview" className="text-slate-600 text-sm leading-6">
      <p>
        {fillCounts(importText(lang, 'lines_read'), counts)}
        {invalid > 0 && ` · ${fillCounts(importText(lang, 'invalid_rows'), { k: formatInt(invalid) })}`}
      </p>
      <ul dir="ltr" className="mt-1 text-left text-xs leading-5">
        {lines.slice(0, 4).map(({ hash, line_date, amount, reference, description }) => (
          <li key={hash} className="truncate">
            {ltr(
              [
                line_date,
                formatAmount(amount),
                ...[reference, description].filter(Boolean).map(text => apart(text ?? '')),
              ].join(' · '),
            )}
          </li>
        ))}
      </ul>
    </div>
  )
}
