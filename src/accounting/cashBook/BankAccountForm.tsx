import { useState } from 'react'
import type { BankAccount, NewRow } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { formText } from '../../foundation/forms/formTexts'
import { inputCls } from '../../foundation/kit/theme'
import { bankOfIban, hasIbanForm, isSaudiIban } from '../../foundation/reference/banks'
import { useLanguage } from '../../foundation/text/language'
import { nameKey } from '../../foundation/text/names'
import { cashBookText } from './texts'

interface BankAccountFormProps {
  /** None for a new account. */
  initial?: BankAccount
  /** Null when it wasn't saved. */
  onSave: (account: NewRow<'bank_accounts'>) => Promise<unknown>
  /** Those of all others. */
  existingNames: string[]
}

export function BankAccountForm({ initial, onSave, existingNames }: BankAccountFormProps) {
  const { t, lang } = useLanguage()
  const [name, setName] = useState(initial?.bank_name ?? '')
  const [typedIban, setIban] = useState(initial?.iban ?? '')
  const [swift, setSwift] = useState(initial?.swift_code ?? '')
  const iban = typedIban.replace(/\s/g, '')

  function enterIban(typed: string) {
    setIban(typed.toUpperCase())
    // The account is found by this name, so it doesn't depend on the page's language.
    if (!name.trim()) setName(bankOfIban(typed)?.ar ?? '')
  }

  function fault() {
    if (iban && !isSaudiIban(iban)) {
      return hasIbanForm(iban) ? formText(lang, 'iban_digits') : cashBookText(lang, 'bad_iban')
    }
    return existingNames.some(known => nameKey(known) === nameKey(name)) ? cashBookText(lang, 'name_taken') : null
  }
  return (
    <Form
      id="bank-form"
      recordName={name}
      check={fault}
      onSave={() => onSave({ bank_name: name.trim(), iban, swift_code: swift.trim() })}
    >
      <FieldLabel label={t('bank_name_label')} hint={initial && cashBookText(lang, 'name_follows')}>
        <input
          required
          data-testid="bank-name"
          placeholder="الراجحي، الأهلي..."
          value={name}
          onChange={({ target }) => setName(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={t('iban_label')}>
        <input
          dir="ltr"
          data-testid="bank-iban"
          placeholder="SA00 0000 0000 0000 0000 0000"
          value={typedIban}
          onChange={({ target }) => enterIban(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={t('swift_label')}>
        <input
          dir="ltr"
          data-testid="bank-swift"
          placeholder="RJHISARI"
          value={swift}
          onChange={({ target }) => setSwift(target.value.toUpperCase())}
          className={inputCls}
        />
      </FieldLabel>
    </Form>
  )
}
