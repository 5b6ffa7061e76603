import { type LucideIcon, Pencil, Trash2 } from 'lucide-react'
import { type ReactNode, useContext, useState } from 'react'
import { flushSync } from 'react-dom'
import { PopupMenu } from '../../kit/PopupMenu'
import { beginStep, isMeant, pressOnce } from '../../kit/presses/meantPress'
import { useAboutRecord } from '../../kit/presses/recordAround'
import { compactBtnCls, iconBtnCls, menuItemCls, secondaryBtnCls } from '../../kit/theme'
import { type Bilingual, useLanguage } from '../../text/language'
import { pickLang } from '../../text/pickLang'
import { ActionsFolded } from '../table/actionsFolded'
import { reportText } from '../texts'

type Question = boolean | string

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
  /** Can't be taken back, and asks first: by its label, or by a question that says what comes of it. */
  asks?: Question | ((row: Row) => Question)
  onClick: (row: Row, form: { edit: () => void }) => unknown
}

/** Opens a record in its form, as in most registers. */
export const EDIT_ACTION: CrudRowAction<unknown> = {
  key: 'edit',
  label: { ar: 'تعديل', en: 'Edit' },
  onClick: (_, form) => form.edit(),
}

interface CrudRowActionsProps<Row> {
  id: string
  row: Row
  actions: CrudRowAction<Row>[]
  onEdit?: () => void
  /** Absent where the row can't be deleted. */
  onDelete?: (row: Row) => Promise<unknown>
}

const nothing = () => {}

/** What can be done with one record. While one of them runs, none can start. */
export function CrudRowActions<Row extends { id: string }>(props: CrudRowActionsProps<Row>) {
  const { id, row, actions, onEdit = nothing, onDelete } = props
  const { t, lang } = useLanguage()
  const [busy, setBusy] = useState(false)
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

  const shown = actions.filter(({ show }) => !show || show(row))
  const deletion: CrudRowAction<Row> | undefined = onDelete && {
    key: 'delete',
    label: reportText(lang, 'delete'),
    icon: Trash2,
    asks: true,
    onClick: () => onDelete(row),
    testId: `${id}-del-${row.id}`,
    // Where there is a menu anyway, a record is deleted there.
    more: shown.some(({ more }) => more),
  }
  if (deletion) shown.push(deletion)
  // A sign that stands alone takes no more room than a menu.
  const isSign = shown.length === 1 && Boolean(shown[0].icon)
  const folds = useContext(ActionsFolded) && !isSign
  const menu = shown.filter(({ more }) => folds || more)
  const testIdOf = ({ key, testId = `${id}-${key}-${row.id}` }: CrudRowAction<Row>) =>
    typeof testId === 'function' ? testId(row) : testId
  const sureOf = (action: CrudRowAction<Row>): CrudRowAction<Row> =>
    action === deletion
      ? { ...action, label: reportText(lang, 'confirm_delete'), testId: `${id}-delconfirm-${row.id}` }
      : { ...action, testId: `${testIdOf(action)}-sure` }
  const button = (action: CrudRowAction<Row>, look: string, face: ReactNode = pickLang(action.label, lang)) => (
    <button
      key={action.key}
      {...about(action.key)}
      type="button"
      name={action.key}
      data-testid={testIdOf(action)}
      title={typeof face === 'string' ? undefined : pickLang(action.label, lang)}
      aria-label={pickLang(action.label, lang)}
      disabled={busy || action.disabled?.(row)}
      data-step
      onClick={event => isMeant(event) && run(() => action.onClick(row, { edit: onEdit }))}
      onKeyDown={pressOnce}
      className={look}
    >
      {face}
    </button>
  )
  /** Its question lies over the table: in the row it would make that wider, and columns would leave for it. */
  const asking = (question: Question, action: CrudRowAction<Row>, look: string, face: ReactNode) => (
    <PopupMenu
      key={action.key}
      testId={testIdOf(action)}
      label={pickLang(action.label, lang)}
      disabled={busy || action.disabled?.(row)}
      asks
      note={typeof question === 'string' ? question : undefined}
      face={face}
      look={look}
    >
      {button(sureOf(action), `${menuItemCls} text-rose-700!`)}
    </PopupMenu>
  )
  function draw(action: CrudRowAction<Row>, look: string, face: ReactNode = pickLang(action.label, lang)) {
    const question = typeof action.asks === 'function' ? action.asks(row) : (action.asks ?? false)
    return question === false ? button(action, look, face) : asking(question, action, look, face)
  }

  return (
    <div className="flex items-center justify-end gap-1.5">
      {shown
        .filter(action => !menu.includes(action))
        .map(action => {
          const Icon = action.icon ?? (action.key === 'edit' ? Pencil : undefined)
          const look = Icon ? iconBtnCls : `${secondaryBtnCls} ${compactBtnCls}`
          const face = Icon ? <Icon aria-hidden className="size-4" /> : pickLang(action.label, lang)
          return draw(action, look, face)
        })}
      {menu.length > 0 && (
        <PopupMenu testId={`${id}-more-${row.id}`} label={t('ss_more')}>
          {menu.map(action => draw(action, menuItemCls))}
        </PopupMenu>
      )}
    </div>
  )
}
