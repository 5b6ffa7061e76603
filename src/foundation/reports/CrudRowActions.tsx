import { Pencil, Trash2 } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { compactBtnCls, dangerBtnCls, iconBtnCls, secondaryBtnCls } from '../kit/theme'
import { type Bilingual, useLanguage } from '../text/language'
import { pickLang } from '../text/pickLang'
import { reportText } from './texts'

export interface CrudRowAction<Row> {
  key: string
  label: string | Bilingual
  /** Where it isn't made of its key and the row. */
  testId?: string
  show?: (row: Row) => boolean
  /** Shown, but not to be pressed now. */
  disabled?: (row: Row) => boolean
  /** Is done to one record after the other: the focus goes on with the next. */
  inSeries?: boolean
  onClick: (row: Row, form: { edit: () => void }) => unknown
}

interface CrudRowActionsProps<Row> {
  id: string
  row: Row
  actions: CrudRowAction<Row>[]
  onEdit?: () => void
  /** Absent where the row can't be deleted. */
  onDelete?: (row: Row) => Promise<unknown>
  /** Whether the row waits for the second click. */
  confirming?: boolean
  onConfirming?: (confirming: boolean) => void
}

const nothing = () => {}

/** A key that is held down would go on pressing, by then for the next record. */
const pressOnce = (event: KeyboardEvent) => {
  if (event.repeat) event.preventDefault()
}

/** What can be done with one record. While one of them runs, none can start. */
export function CrudRowActions<Row extends { id: string }>(props: CrudRowActionsProps<Row>) {
  const { id, row, actions, onEdit = nothing, onDelete, confirming = false, onConfirming = nothing } = props
  const { lang } = useLanguage()
  const [busy, setBusy] = useState(false)

  async function run(action: () => unknown) {
    setBusy(true)
    try {
      return await action()
    } finally {
      flushSync(() => setBusy(false))
    }
  }

  async function remove() {
    const removed = onDelete && (await run(() => onDelete(row)))
    if (removed !== false && removed !== null) onConfirming(false)
  }

  async function press(pressed: HTMLButtonElement, action: () => unknown, inSeries?: boolean) {
    const sameActions = [...(pressed.closest('tbody')?.querySelectorAll<HTMLElement>(`[name="${pressed.name}"]`) ?? [])]
    await run(action)
    // Disabled meanwhile, the button lost the focus.
    if (document.activeElement !== document.body) return
    if (pressed.isConnected) pressed.focus({ preventScroll: true })
    else if (inSeries) sameActions[sameActions.indexOf(pressed) + 1]?.focus()
  }

  return (
    <div className="flex items-center justify-end gap-1.5">
      {actions
        .filter(({ show }) => !show || show(row))
        .map(({ key, label, testId, disabled, onClick, inSeries }) => (
          <button
            key={key}
            type="button"
            name={key}
            data-testid={testId ?? `${id}-${key}-${row.id}`}
            disabled={busy || disabled?.(row)}
            onClick={({ currentTarget }) => press(currentTarget, () => onClick(row, { edit: onEdit }), inSeries)}
            onKeyDown={pressOnce}
            {...(key === 'edit'
              ? // A tap on a phone's card edits it already.
                { 'aria-label': pickLang(label, lang), className: `${iconBtnCls} max-md:hidden` }
              : { className: `${secondaryBtnCls} ${compactBtnCls}` })}
          >
            {key === 'edit' ? <Pencil aria-hidden className="size-4" /> : pickLang(label, lang)}
          </button>
        ))}
      {onDelete && confirming && (
        <button
          type="button"
          data-testid={`${id}-delconfirm-${row.id}`}
          disabled={busy}
          onClick={remove}
          className={`${dangerBtnCls} ${compactBtnCls}`}
        >
          {reportText(lang, 'confirm_delete')}
        </button>
      )}
      {onDelete && (
        // One button in one place: it keeps the focus, and a double click deletes nothing.
        <button
          type="button"
          data-testid={`${id}-${confirming ? 'delcancel' : 'del'}-${row.id}`}
          aria-label={confirming ? undefined : reportText(lang, 'delete')}
          disabled={busy}
          onClick={() => onConfirming(!confirming)}
          className={confirming ? `${secondaryBtnCls} ${compactBtnCls}` : iconBtnCls}
        >
          {confirming ? reportText(lang, 'cancel') : <Trash2 aria-hidden className="size-4" />}
        </button>
      )}
    </div>
  )
}
