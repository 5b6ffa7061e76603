/*
 * Shows and saves the details of who runs the service. A field's value comes from what was typed,
 * else from the stored details, else it is blank where the stored value is only a made-up default.
 * Saving sends every field at once, hands the result to the publisher module and drops what was
 * typed. The server's verdict in sellerStore decides whether defaults count as made up.
 */
import { useState } from 'react'
import type { PlatformSettings } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { failureReason } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { inputCls } from '../../foundation/kit/theme'
import { publisherOf, setPublisherInfo } from '../../foundation/reference/publisher'
import { PUBLISHER_DEFAULTS, PUBLISHER_FIELDS, type PublisherInfo } from '../../foundation/reference/publisherDefaults'
import { useStore } from '../../foundation/store'
import { issueMessage, SAUDI_VAT_NUMBER, vatDigits } from '../../foundation/tax/taxDataIssues'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { sellerStore } from './seller'
import { publisherText, settingsText } from './texts'
import type { useOperatorSettings } from './useOperatorSettings'

type Field = keyof PublisherInfo

export interface PublisherFormProps {
  settings: Partial<PlatformSettings>
  save: ReturnType<typeof useOperatorSettings>['save']
}

/**
 * Who runs the service. As long as that is made up nothing of it is offered, so that nobody takes a part of it for his own. Of
 * his own details only the numbers are asked for again that aren't his.
 */
export function PublisherForm({ settings, save, minor }: PublisherFormProps & { minor?: boolean }) {
  const { lang } = useLanguage()
  // Holds only the fields touched since the last save. An emptied field stays in it as an empty
  // string, which ?? keeps, so the stored value doesn't come back while someone clears it.
  const [typed, setTyped] = useState<Partial<PublisherInfo>>({})
  const isMadeUp = useStore(sellerStore, ({ problem }) => problem === 'seller_is_made_up')
  const stored = publisherOf(settings.publisher_info)
  const differs = (field: Field) => stored[field] !== PUBLISHER_DEFAULTS[field]
  // One field that differs from its default is enough for the stored details to count as his own.
  const isOwn = PUBLISHER_FIELDS.some(differs)
  // While the seller is made up, a default shows only for the country or, once any detail is his
  // own, for fields other than the two numbers. With only name_en changed, street_en shows its
  // default, but cr_number stays blank until it differs.
  const isOffered = (field: Field) =>
    !isMadeUp || field.startsWith('country') || differs(field) || (isOwn && !/^(cr|vat)_number$/.test(field))
  const shown = (field: Field) => typed[field] ?? (isOffered(field) ? stored[field] : '')

  async function savePublisher() {
    const info = Object.fromEntries(PUBLISHER_FIELDS.map(field => [field, shown(field).trim()]))
    // On success, save has awaited its reload before it returns, so the fields fall back to the
    // new stored values when typed is cleared below. On failure typed is left alone and nothing
    // has to be entered again.
    const error = await save({ publisher_info: info })
    if (error) {
      const missing = error.message.includes('publisher_info')
      showToast(missing ? settingsText(lang, 'publisher_missing') : failureReason(error))
      return false
    }
    setTyped({})
    setPublisherInfo(info)
    showToast(settingsText(lang, 'publisher_saved'), 'success')
  }

  // vat_number alone isn't required here, because whether it may be empty depends on the effective
  // date, which lacksNumber tests.
  function control(field: Field) {
    const common = {
      'data-testid': `publisher-${field}`,
      value: shown(field),
      required: field !== 'vat_number',
      onChange: ({ target }: { target: { value: string } }) =>
        setTyped({ ...typed, [field]: field === 'vat_number' ? vatDigits(target.value) : target.value }),
    }
    if (field === 'vat_effective' || field === 'cr_issued') return <DateInput {...common} />
    // The browser checks the pattern against the whole value and skips it when the field is empty,
    // so an absent VAT number gets past it.
    return (
      <input
        {...common}
        dir={field.endsWith('_ar') ? 'auto' : 'ltr'}
        {...(field === 'vat_number' && {
          inputMode: 'numeric',
          pattern: SAUDI_VAT_NUMBER.source,
          title: issueMessage('buyer_vat_format', lang),
        })}
        className={inputCls}
      />
    )
  }
  // Both dates are text that must sort by day. An effective day of today or earlier needs a
  // number; a later one lets it stay empty.
  const lacksNumber = !shown('vat_number') && shown('vat_effective') <= todayISO()
  return (
    <Form
      id="publisher"
      minor={minor}
      onSave={savePublisher}
      recordName={null}
      check={() => (lacksNumber ? settingsText(lang, 'vat_number_missing') : null)}
      foot={
        !isMadeUp && (
          <button
            type="button"
            data-testid="publisher-reset"
            onClick={() => setTyped(PUBLISHER_DEFAULTS)}
            className="cursor-pointer font-medium text-brand text-sm hover:underline"
          >
            {settingsText(lang, 'publisher_reset')}
          </button>
        )
      }
    >
      <div className="grid gap-x-4 sm:grid-cols-2 xl:grid-cols-3">
        {PUBLISHER_FIELDS.map(field => (
          <FieldLabel
            key={field}
            label={publisherText(lang, field)}
            hint={field === 'vat_effective' && settingsText(lang, 'vat_effective_hint')}
            // The names have a row of their own, so that what belongs together below stands side by side.
            className={field === 'entity_ar' ? 'xl:col-start-1' : ''}
          >
            {control(field)}
          </FieldLabel>
        ))}
      </div>
    </Form>
  )
}
