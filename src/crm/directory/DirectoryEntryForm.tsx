/*
 * Gathers the details of a new customer or supplier and proposes a code that follows from the
 * codes in use. The proposal is worked out anew whenever the entries change, until the user types
 * a code, which then wins. While the entries haven't been read, no code is proposed and the form
 * counts as incomplete, because a code given then might already be taken. The saving itself is
 * left to onSave.
 */
import { type ChangeEvent, useMemo, useState } from 'react'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { inputCls } from '../../foundation/kit/theme'
import { isDuplicateCode, nextCode } from '../../foundation/reference/recordCodes'
import { buyerVatHint } from '../../foundation/tax/taxDataIssues'
import { useLanguage } from '../../foundation/text/language'
import { DIRECTORY_KINDS, type DirectoryEntry, type DirectoryKind } from './directoryKinds'

/**
 * Each field is text here, since it comes straight from an input; one left empty arrives as '' and
 * not as null. The id and the credit limit aren't asked for in this form.
 */
export type NewEntry = { [Field in Exclude<keyof DirectoryEntry, 'id' | 'credit_limit'>]: string }

interface DirectoryEntryFormProps {
  kind: DirectoryKind
  /** All of its kind: the code is none of theirs. */
  entries: DirectoryEntry[]
  /** They weren't read yet, and with them the codes that are taken. */
  unread: boolean
  onSave: (entry: NewEntry) => Promise<unknown>
}

/**
 * Its keys are also the names that bind accepts, so a new text field starts with an entry here.
 */
const EMPTY = { name: '', phone: '', email: '', tax_number: '', cr_number: '', national_address: '' }

/** A new customer or supplier. */
export function DirectoryEntryForm({ kind, entries, unread, onSave }: DirectoryEntryFormProps) {
  const { t, lang } = useLanguage()
  const [values, setValues] = useState(EMPTY)
  // Undefined as long as nobody touched the field. An emptied field is '' and stays so, because ??
  // falls back only for undefined and null; the proposal doesn't jump back in while someone is
  // retyping.
  const [typedCode, setTypedCode] = useState<string>()

  const codes = useMemo(() => entries.map(({ code }) => code), [entries])
  // Somebody else may take it meanwhile; the next one follows from what is known by then.
  const proposed = useMemo(() => (unread ? '' : nextCode(DIRECTORY_KINDS[kind].prefix, codes)), [kind, codes, unread])
  // With CUST-001 and CUST-002 in use the field shows CUST-003 and goes on following the entries.
  // A typed code no longer follows them.
  const code = typedCode ?? proposed
  // Checks the proposal and a typed code alike, and is worked out again when the entries change,
  // so a code that somebody else took meanwhile is marked as soon as that is known.
  const isTaken = useMemo(() => isDuplicateCode(code, codes), [code, codes])

  // Gives an input its value, its handler and its test id by one key, so that the three can't
  // drift apart. The inputs spread it first and add their own type or direction.
  const bind = (key: keyof typeof EMPTY) => ({
    'data-testid': `crm-${key}`,
    value: values[key],
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => setValues({ ...values, [key]: target.value }),
    className: inputCls,
  })

  // Name and code lose the blanks around them, as the name is shown and the code compared; the
  // other fields go out as typed.
  const save = () => onSave({ ...values, name: values.name.trim(), code: code.trim() })

  return (
    <Form id="crm" recordName={values.name} onSave={save} incomplete={unread}>
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={t('name')} className="sm:col-span-full">
          {/* biome-ignore lint/a11y/noAutofocus: the form was opened for it */}
          <input {...bind('name')} required autoFocus />
        </FieldLabel>
        <FieldLabel label={t('phone')}>
          <input {...bind('phone')} type="tel" />
        </FieldLabel>
        <FieldLabel label={t('email')}>
          <input {...bind('email')} type="email" dir="ltr" />
        </FieldLabel>
        <FieldLabel label={t('tax_number')} hint={kind === 'customers' && buyerVatHint(values.tax_number, lang)}>
          <input {...bind('tax_number')} inputMode="numeric" dir="ltr" />
        </FieldLabel>
        <FieldLabel label={t('cr_number')}>
          <input {...bind('cr_number')} inputMode="numeric" dir="ltr" />
        </FieldLabel>
        <FieldLabel
          label={t(DIRECTORY_KINDS[kind].code)}
          hint={!isTaken && t('code_auto_hint')}
          error={isTaken && t('code_duplicate_error')}
        >
          <input
            data-testid="crm-code"
            dir="ltr"
            value={code}
            onChange={({ target }) => setTypedCode(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={t('national_address')} className="sm:col-span-full">
          <input {...bind('national_address')} placeholder={t('national_address_ph')} />
        </FieldLabel>
      </div>
    </Form>
  )
}
