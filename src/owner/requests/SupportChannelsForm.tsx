/*
 * Edits the support phone and email that customers are shown. The fields show the stored settings,
 * overlaid with whatever was typed since the last save. Saving trims both values, stores them
 * through the `save` it was given, then clears the overlay and passes the new contacts to the
 * publisher module. A failure leaves the typed text in place.
 */
import { useState } from 'react'
import type { PlatformSettings } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { failureReason } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { setSupportContacts } from '../../foundation/reference/publisher'
import { useLanguage } from '../../foundation/text/language'
import type { useOperatorSettings } from '../settings/useOperatorSettings'
import { queueText } from './texts'

interface SupportChannelsFormProps {
  /**
   * Partial, since a setting may be absent; an absent one shows as an empty field.
   */
  settings: Partial<PlatformSettings>
  save: ReturnType<typeof useOperatorSettings>['save']
}

/** How companies reach the operator. */
export function SupportChannelsForm({ settings, save }: SupportChannelsFormProps) {
  const { lang } = useLanguage()
  // Holds only the fields that were touched, so an untouched one keeps following `settings` if
  // these arrive or change later.
  const [typed, setTyped] = useState<{ phone?: string; email?: string }>({})
  // The spread comes last, so typed text wins over the stored value. That includes '': a phone
  // that was cleared stays cleared and doesn't jump back to the stored one.
  const { phone, email } = { phone: settings.support_phone ?? '', email: settings.support_email ?? '', ...typed }

  async function saveChannels() {
    const channels = { support_phone: phone.trim() || null, support_email: email.trim() || null }
    const error = await save(channels)
    if (error) {
      // An error that names one of the two columns is taken to mean that the database lacks them,
      // and the message then names the SQL file to run.
      const missing = /support_(phone|email)/.test(error.message)
      showToast(missing ? queueText(lang, 'support_missing') : failureReason(error))
      return false
    }
    setTyped({})
    // Only after the save succeeded, so the app doesn't show contacts that were refused.
    setSupportContacts({ phone: channels.support_phone, email: channels.support_email })
    showToast(queueText(lang, 'support_saved'), 'success')
  }

  return (
    <section data-testid="support-contacts" className={`${cardCls} p-5`}>
      <h2 className="font-semibold text-slate-900">{queueText(lang, 'support_title')}</h2>
      <p className="mt-1 mb-4 text-slate-600 text-sm leading-6">{queueText(lang, 'support_note')}</p>
      <Form id="support" minor onSave={saveChannels} recordName={null}>
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={queueText(lang, 'support_phone')}>
            <input
              dir="ltr"
              inputMode="tel"
              data-testid="support-phone"
              placeholder="+9665xxxxxxxx"
              value={phone}
              onChange={({ target }) => setTyped({ ...typed, phone: target.value })}
              className={inputCls}
            />
          </FieldLabel>
          <FieldLabel label={queueText(lang, 'support_email')}>
            <input
              dir="ltr"
              type="email"
              data-testid="support-email"
              placeholder="support@example.com"
              value={email}
              onChange={({ target }) => setTyped({ ...typed, email: target.value })}
              className={inputCls}
            />
          </FieldLabel>
        </div>
      </Form>
    </section>
  )
}
