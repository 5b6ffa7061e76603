import { LoaderCircle } from 'lucide-react'
import { type ComponentProps, type KeyboardEvent, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { beginWork, type EditedRecord } from '../backend/formWork'
import { DialogContext } from '../kit/dialogs/dialogs'
import { Notice } from '../kit/notices/Notice'
import { tellSaved } from '../kit/notices/toasts'
import { dangerBtnCls, dialogBarCls, primaryBtnCls, secondaryBtnCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { CheckedForm } from './CheckedForm'
import { ConfirmButton, isAskedAgain } from './ConfirmButton'
import { isControl } from './controls'
import { FormRound } from './FieldLabel'
import { formText } from './formTexts'
import { captionOfHolder, metWords } from './metChanges'
import { confirmDiscard, settleInput, useDirtyForm, useWatchedInput } from './unsavedGuard'

interface FormProps extends Omit<ComponentProps<'form'>, 'id' | 'onSubmit'> {
  /** Begins the test ids: "-form", "-save", "-cancel" and "-error". */
  id: string
  /**
   * Saves what was entered. False or null tells that nothing was saved, which the user knows by then. An `AskedAgain` is asked
   * in place of the button, and once it was, `knowing` is true.
   */
  onSave: (knowing: boolean) => unknown
  /**
   * What the user knows the saved record by, also as a function of what `onSave` gave. The message that tells of the save
   * names it; null is for a form that saves no record, or whose screen tells more.
   */
  recordName: string | ((saved: unknown) => string) | null
  /** The record that is changed, where the form knows more of it than the tables of the page do. */
  edited?: EditedRecord
  /** What is wrong with the fields together, once each is right by itself. */
  check?: () => string | null | undefined
  saveLabel?: string
  saveTestId?: string
  /** What is saved takes something away. */
  danger?: boolean
  /** What is saved can't be taken back, as with `danger`: its button alone does it, not Enter. */
  final?: boolean
  /** Asked in place of the button before anything is sent. */
  question?: string
  /** The page is there for another form, which has the filled button. */
  minor?: boolean
  /** There is nothing to save yet. */
  incomplete?: boolean
  /** Closes the form; by default the dialog around does. */
  onClose?: () => void
  /** For a way back that loses nothing. */
  onCancel?: () => void
  cancelLabel?: string
  /** Another button that sends the form, beside the first. */
  alsoSends?: ReactNode
  /** Stands at the end of the bar. */
  foot?: ReactNode
}

/**
 * Every form, on a page or in a dialog. It leads to what is wrong before anything is sent, saves once at a time, keeps
 * what was typed until it is saved, closes then, and ends with the same buttons in the same place.
 */
export function Form({
  id,
  onSave,
  recordName,
  edited,
  check,
  saveLabel,
  saveTestId,
  danger,
  question,
  final = danger || Boolean(question),
  minor,
  incomplete,
  onClose,
  onCancel,
  cancelLabel,
  alsoSends,
  foot,
  children,
  ...attributes
}: FormProps) {
  const { t, lang } = useLanguage()
  const dialog = useContext(DialogContext)
  const [page] = useState(() => ({}))
  const place = dialog ?? page
  const fields = useRef<HTMLDivElement>(null)
  const saveButton = useRef<HTMLButtonElement>(null)
  const isOpen = useIsOpen()
  const [saving, setSaving] = useState(false)
  const [fault, setFault] = useState('')
  const [answered, setAnswered] = useState<string>()
  const [work] = useState(() => beginWork(edited))
  /** What others stored in fields that were changed here too. */
  const [met, setMet] = useState<string[]>()
  /** How often it was saved. Fields that were cleared since wait for the next record: nothing is wrong with them. */
  const [round, setRound] = useState(0)

  useEffect(() => {
    if (dialog && fields.current) focusFirstEmpty(fields.current)
  }, [dialog])
  useEffect(() => work.end, [work])
  useWatchedInput(fields, dialog ? null : page)
  useDirtyForm(saving, formText(lang, 'saving'), place)

  // Where the first button cancels something, the other must not seem to do the same.
  const cancels = saveLabel?.toLowerCase().includes(t('cancel').toLowerCase())
  const look = danger ? dangerBtnCls : minor ? secondaryBtnCls : primaryBtnCls
  const close = onClose ?? dialog?.close
  const leave = onCancel ?? (close && (() => confirmDiscard(place) && close()))

  async function save() {
    if (saving) return
    setSaving(true)
    let saved: unknown
    const saves = work.start(value => (fields.current ? captionOfHolder(value, fields.current) : undefined))
    try {
      saved = await onSave(answered !== undefined)
    } finally {
      saves()
      flushSync(() => setSaving(false))
      // Disabled, the button lost the focus; after a failure it is the way to try again.
      if (document.activeElement === document.body) saveButton.current?.focus()
    }
    const others = work.met.length > 0 && fields.current
    setMet(others ? metWords(work.met, others, lang, edited?.describe) : undefined)
    setAnswered(isAskedAgain(saved) ? saved.asks : undefined)
    if (isAskedAgain(saved)) return
    if (saved === false || saved === null) return
    if (recordName !== null) tellSaved(typeof recordName === 'string' ? recordName : recordName(saved))
    // What is saved next is another one.
    work.end()
    if (!isOpen()) return
    settleInput(place)
    setRound(round + 1)
    close?.()
  }

  return (
    <CheckedForm
      data-testid={`${id}-form`}
      autoComplete="off"
      {...attributes}
      check={check}
      onFault={setFault}
      onSend={save}
      {...((final || answered) && { onKeyDown: sendNotByEnter })}
    >
      {/* What has the focus stays clear of the bar below, also once that tells what is wrong. */}
      <div
        ref={fields}
        inert={saving}
        onChange={() => {
          setFault('')
          setAnswered(undefined)
        }}
        className={`**:scroll-mb-36 ${round > 0 ? '[&_:user-invalid:not([aria-invalid])]:border-slate-300' : ''}`}
      >
        <FormRound value={round}>{children}</FormRound>
      </div>
      <div
        className={`flex-wrap ${dialog ? dialogBarCls : 'flex items-center gap-3'} ${(answered ?? question) ? 'items-start!' : ''}`}
      >
        {fault && (
          <Notice tone="risk" role="alert" testId={`${id}-error`} className="w-full">
            {fault}
          </Notice>
        )}
        {met && (
          <Notice tone="warn" role="alert" testId={`${id}-met`} className="w-full">
            {formText(lang, 'met')} {met.length > 0 && formText(lang, 'met_stored')}
            <ul className="my-1 list-disc ps-5">
              {met.map(words => (
                <li key={words}>{words}</li>
              ))}
            </ul>
            {formText(lang, 'met_then')}
          </Notice>
        )}
        {(answered ?? question) ? (
          <ConfirmButton
            key={answered}
            asked={answered !== undefined}
            testId={saveTestId ?? `${id}-save`}
            label={saveLabel ?? t('save')}
            question={answered ?? question}
            look={look}
            sureLook={look}
            backLook={secondaryBtnCls}
            disabled={saving || incomplete}
          />
        ) : (
          <button
            ref={saveButton}
            type="submit"
            data-testid={saveTestId ?? `${id}-save`}
            disabled={saving || incomplete}
            className={look}
          >
            {saving && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {saveLabel ?? t('save')}
          </button>
        )}
        {alsoSends}
        {leave && (
          <button type="button" data-testid={`${id}-cancel`} onClick={leave} className={secondaryBtnCls}>
            {cancelLabel ?? t(cancels ? 'back' : 'cancel')}
          </button>
        )}
        {foot}
      </div>
    </CheckedForm>
  )
}

function sendNotByEnter(event: KeyboardEvent): void {
  if (event.key === 'Enter' && isControl(event.target) && event.target.type !== 'textarea') event.preventDefault()
}

/**
 * Typing can begin as soon as a dialog is open, unless the user went somewhere in it already: in what is missing, or in
 * what the form is for, which it marks by `data-begin`. Where all may stay empty it begins in the first field that is, but
 * not behind a text: that belongs to a record which somebody came to read or to change.
 */
function focusFirstEmpty(fields: HTMLElement): void {
  const panel = fields.closest('[role=dialog]')
  const focused = document.activeElement
  if (focused !== panel && panel?.contains(focused)) return
  const controls = [...fields.querySelectorAll('input, select, textarea')].filter(isControl)
  const open = controls.filter(({ disabled }) => !disabled)
  const missing = open.find(({ required, value }) => required && !value)
  const meant = missing ?? open.find(({ dataset }) => 'begin' in dataset)
  const first =
    meant ?? open.find(({ type, value, inputMode }) => (value ? /^text/.test(type) && !inputMode : type !== 'file'))
  if (meant || !first?.value) first?.focus()
}

/** Tells late answers whether the form is still there. */
function useIsOpen(): () => boolean {
  const open = useRef(false)
  useEffect(() => {
    open.current = true
    return () => {
      open.current = false
    }
  }, [])
  return () => open.current
}
