/*
 * Lets a company ask, as the holding, for a link with a subsidiary. The form starts from fixed
 * defaults and the company's own settings, and keeps its fields as strings in one object. That
 * object is checked as a whole by isLinkRequest, which holds back saving until it passes, and is
 * then sent to the server unchanged.
 */
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { toLatinDigits } from '../../foundation/text/numbers'
import { callLinkRpc } from './callLinkRpc'
import { linkText } from './texts'

/**
 * Exactly ten Latin digits. The anchors matter, since without them a longer number would pass too.
 */
const REGISTER = /^[0-9]{10}$/
/**
 * Fifteen digits or nothing at all, so the VAT numbers may be left out but not half entered.
 */
const VAT = /^([0-9]{15})?$/

/** What a request says; the server asks for the same. */
export const isLinkRequest = (asked: LinkRequest): boolean =>
  [asked.holding_name, asked.sub_name].every(name => name.length >= 2) &&
  [asked.holding_cr, asked.sub_cr].every(register => REGISTER.test(register)) &&
  [asked.holding_vat, asked.sub_vat].every(vat => VAT.test(vat))

/** A number out of the settings, which may hold blanks. One that doesn't fit would hold back the request without a word. */
function fitting(number: string | null | undefined, pattern: RegExp): string {
  // Spaces, dashes and other signs are dropped before the check: '1010-123456' becomes
  // '1010123456' and fits REGISTER, while a number of nine digits gives an empty string.
  const digits = toLatinDigits(number).replace(/\D/g, '')
  return pattern.test(digits) ? digits : ''
}

/**
 * These keys are the ones the server receives, and the mode and scope here are what is asked for
 * if the user changes nothing.
 */
const EMPTY = {
  holding_name: '',
  holding_cr: '',
  holding_vat: '',
  sub_name: '',
  sub_cr: '',
  sub_vat: '',
  mode: 'auto',
  scope: 'holding_only',
  note: '',
}
/**
 * Taken from the defaults, so a field added there joins the type. The values widen to string,
 * which lets one setter serve the text fields and the choices alike.
 */
type LinkRequest = typeof EMPTY

export function LinkRequestForm({ onClose }: { onClose: () => void }) {
  const { lang } = useLanguage()
  return (
    <Modal open wide title={linkText(lang, 'request_title')} onClose={onClose}>
      <RequestFields />
    </Modal>
  )
}

function RequestFields() {
  const { lang } = useLanguage()
  const company = useCompanySettings()
  // The settings are copied once, on mount, so they don't overwrite what the user types later.
  // Only the holding's side is filled in; the subsidiary's fields start blank.
  const [asked, setAsked] = useState(() => ({
    ...EMPTY,
    holding_name: company?.company_name ?? '',
    holding_cr: fitting(company?.cr_number, REGISTER),
    holding_vat: fitting(company?.tax_number, VAT),
  }))
  const text = (key: Parameters<typeof linkText>[1]) => linkText(lang, key)
  const enter = (key: keyof LinkRequest, value: string) => setAsked({ ...asked, [key]: value })

  // With a pattern the field becomes a left-to-right number field, otherwise a text of at least
  // two characters. Keys that end in 'vat' are optional. The browser's pattern comes from the same
  // expression that isLinkRequest tests, so the two agree.
  const input = (key: keyof LinkRequest & Parameters<typeof linkText>[1], digits?: RegExp) => (
    <FieldLabel label={text(key)}>
      <input
        data-testid={`stk-link-${key}`}
        {...(digits ? { dir: 'ltr', inputMode: 'numeric', pattern: digits.source } : { minLength: 2 })}
        required={!key.endsWith('vat')}
        value={asked[key]}
        onChange={({ target }) => enter(key, target.value)}
        className={inputCls}
      />
    </FieldLabel>
  )
  const choice = (key: 'mode' | 'scope', label: string, choices: Record<string, string>) => (
    <FieldLabel label={label}>
      <ChoiceSelect
        data-testid={`stk-link-${key}`}
        choices={choices}
        value={asked[key]}
        onChoose={value => enter(key, value)}
      />
    </FieldLabel>
  )
  // The note isn't part of the check, so a request can be sent without one.
  return (
    <Form
      id="stk-link"
      recordName={null}
      saveLabel={text('send')}
      incomplete={!isLinkRequest(asked)}
      onSave={() => callLinkRpc(supabase.rpc('stk_link_request', { p: asked }), 'sent')}
    >
      <div className="grid gap-x-4 sm:grid-cols-3">
        {input('holding_name')}
        {input('holding_cr', REGISTER)}
        {input('holding_vat', VAT)}
        {input('sub_name')}
        {input('sub_cr', REGISTER)}
        {input('sub_vat', VAT)}
      </div>
      <div className="grid gap-x-4 sm:grid-cols-2">
        {choice('mode', text('asked_mode'), { auto: text('auto_asked'), manual: text('manual_asked') })}
        {choice('scope', text('asked_scope'), { holding_only: text('holding_asked'), full: text('full_asked') })}
      </div>
      <FieldLabel label={text('note')}>
        <textarea
          data-testid="stk-link-note"
          rows={2}
          value={asked.note}
          onChange={({ target }) => enter('note', target.value)}
          className={inputCls}
        />
      </FieldLabel>
    </Form>
  )
}
