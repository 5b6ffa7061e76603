import { type LucideIcon, Pencil, Trash2 } from 'lucide-react'
import { type ReactNode, useContext, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { ConfirmButton } from '../forms/ConfirmButton'
import { beginStep, isMeant, pressOnce } from '../kit/meantPress'
import { useAboutRecord } from '../kit/recordAround'
import { compactBtnCls, dangerBtnCls, iconBtnCls, secondaryBtnCls } from '../kit/theme'
import { type Bilingual, useLanguage } from '../text/language'
import { pickLang } from '../text/pickLang'
import { ActionsFolded, menuItemCls, RowMenu } from './RowMenu'
import { reportText } from './texts'

export interface CrudRowAction<Row> {
  key: string
  label: string | Bilingual
  /** Stands in place of the label, except in a menu. */
  icon?: LucideIcon
  /** Where it isn't made of its key and the row. */
  testId?: string | ((row: Row) => string)
  show?: (row: Row) => boolean
  /** Shown, but not to be pressed now. */
  disabled?: (row: Row) => boolean
  /** Stands in a menu, where a row has no room for all. */
  more?: boolean
  /** Can't be taken back, and asks in its place: by its label, or by a question that says what comes of it. */
  asks?: boolean | string | ((row: Row) => string)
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

function questionOf<Row>({ asks }: CrudRowAction<Row>, row: Row): string | undefined {
  const question = typeof asks === 'function' ? asks(row) : asks
  return typeof question === 'string' ? question : undefined
}

/** What can be done with one record. While one of them runs, none can start. */
export function CrudRowActions<Row extends { id: string }>(props: CrudRowActionsProps<Row>) {
  const { id, row, actions, onEdit = nothing, onDelete, confirming = false, onConfirming = nothing } = props
  const { lang } = useLanguage()
  const [busy, setBusy] = useState(false)
  const deleteButton = useRef<HTMLButtonElement>(null)
  const about = useAboutRecord()

  async function run(action: () => unknown) {
    const end = beginStep()
    setBusy(true)
    try {
      return await action()
    } finally {
      flushSync(() => setBusy(false))
      end()
    }
  }

  async function remove() {
    // The one that was pressed goes away.
    deleteButton.current?.focus()
    const removed = onDelete && (await run(() => onDelete(row)))
    if (removed !== false && removed !== null) onConfirming(false)
  }

  const shown = actions.filter(({ show }) => !show || show(row))
  // A sign that stands alone takes no more room than a menu.
  const isSign = !onDelete && shown.length === 1 && Boolean(shown[0].icon)
  const folds = useContext(ActionsFolded) && !isSign
  const menu = shown.filter(({ more }) => folds || more)
  // Where there is a menu anyway, a record is deleted there.
  const inMenu = folds || menu.length > 0
  const testIdOf = ({ key, testId = `${id}-${key}-${row.id}` }: CrudRowAction<Row>) =>
    typeof testId === 'function' ? testId(row) : testId
  const asking = (action: CrudRowAction<Row>, looks?: { look: string; sureLook: string }) => (
    <ConfirmButton
      key={action.key}
      atEnd={!looks}
      inMenu={Boolean(looks)}
      testId={testIdOf(action)}
      label={pickLang(action.label, lang)}
      question={questionOf(action, row)}
      disabled={busy || action.disabled?.(row)}
      onConfirm={() => run(() => action.onClick(row, { edit: onEdit }))}
      {...looks}
    />
  )
  const button = (action: CrudRowAction<Row>, look: string, content: ReactNode = pickLang(action.label, lang)) => (
    <button
      key={action.key}
      {...about(action.key)}
      type="button"
      name={action.key}
      data-testid={testIdOf(action)}
      title={content === pickLang(action.label, lang) ? undefined : pickLang(action.label, lang)}
      aria-label={pickLang(action.label, lang)}
      disabled={busy || action.disabled?.(row)}
      data-step
      onClick={event => isMeant(event) && run(() => action.onClick(row, { edit: onEdit }))}
      onKeyDown={pressOnce}
      className={look}
    >
      {content}
    </button>
  )
  const sure = confirming && (
    <button
      {...about('sure')}
      type="button"
      data-testid={`${id}-delconfirm-${row.id}`}
      data-step
      disabled={busy}
      onClick={event => isMeant(event) && remove()}
      className={inMenu ? `${menuItemCls} text-rose-700!` : `${dangerBtnCls} ${compactBtnCls}`}
    >
      {reportText(lang, 'confirm_delete')}
    </button>
  )
  const deleting = onDelete && (
    <>
      {!inMenu && sure}
      {/* One button in one place: it keeps the focus, and a double click deletes nothing. */}
      <button
        {...about('delete')}
        ref={deleteButton}
        type="button"
        name="delete"
        data-testid={`${id}-${confirming ? 'delcancel' : 'del'}-${row.id}`}
        data-keeps-open
        aria-label={confirming ? undefined : reportText(lang, 'delete')}
        disabled={busy}
        onClick={() => onConfirming(!confirming)}
        className={inMenu ? menuItemCls : confirming ? `${secondaryBtnCls} ${compactBtnCls}` : iconBtnCls}
      >
        {confirming ? (
          reportText(lang, 'cancel')
        ) : inMenu ? (
          reportText(lang, 'delete')
        ) : (
          <Trash2 aria-hidden className="size-4" />
        )}
      </button>
      {inMenu && sure}
    </>
  )

  return (
    <div className="flex items-center justify-end gap-1.5">
      {shown
        .filter(action => !menu.includes(action))
        .map(action => {
          if (action.asks) return asking(action)
          const Icon = action.icon ?? (action.key === 'edit' ? Pencil : undefined)
          if (!Icon) return button(action, `${secondaryBtnCls} ${compactBtnCls}`)
          return button(action, iconBtnCls, <Icon aria-hidden className="size-4" />)
        })}
      {inMenu && (menu.length > 0 || onDelete) && (
        <RowMenu testId={`${id}-more-${row.id}`} label={reportText(lang, 'more')}>
          {menu.map(action =>
            action.asks
              ? asking(action, { look: menuItemCls, sureLook: `${menuItemCls} text-rose-700!` })
              : button(action, menuItemCls),
          )}
          {deleting}
        </RowMenu>
      )}
      {!inMenu && deleting}
    </div>
  )
}
