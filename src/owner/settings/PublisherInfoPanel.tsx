import { useState } from 'react'
import type { PlatformSettings } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { failureReason } from '../../foundation/forms/saveMessages'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { showToast } from '../../foundation/kit/toasts'
import { setPublisherInfo } from '../../foundation/reference/publisher'
import { PUBLISHER_DEFAULTS, PUBLISHER_FIELDS, type PublisherInfo } from '../../foundation/reference/publisherDefaults'
import { useLanguage } from '../../foundation/text/language'
import { publisherText, settingsText } from './texts'
import type { useOperatorSettings } from './useOperatorSettings'

interface PublisherInfoPanelProps {
  settings: Partial<PlatformSettings>
  save: ReturnType<typeof useOperatorSettings>['save']
}

/** Who runs the service, as its pages and the operator's own invoices say. */
export function PublisherInfoPanel({ settings, save }: PublisherInfoPanelProps) {
  const { lang } = useLanguage()
  const [typed, setTyped] = useState<Partial<PublisherInfo>>({})
  const stored = settings.publisher_info ?? {}
  const shown = (field: keyof PublisherInfo) => typed[field] ?? (stored[field] || PUBLISHER_DEFAULTS[field])

  async function savePublisher() {
    const info = Object.fromEntries(PUBLISHER_FIELDS.map(field => [field, shown(field).trim()]))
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

  return (
    <section data-testid="publisher-card" className={`${cardCls} p-5`}>
      <h2 className="font-semibold text-slate-900">{settingsText(lang, 'publisher_title')}</h2>
      <p className="mt-1 mb-4 text-slate-600 text-sm leading-6">{settingsText(lang, 'publisher_note')}</p>
      <Form
        id="publisher"
        minor
        onSave={savePublisher}
        recordName={null}
        foot={
          <button
            type="button"
            data-testid="publisher-reset"
            onClick={() => setTyped(PUBLISHER_DEFAULTS)}
            className="cursor-pointer font-medium text-brand text-sm hover:underline"
          >
            {settingsText(lang, 'publisher_reset')}
          </button>
        }
      >
        <div className="grid gap-x-4 sm:grid-cols-2 xl:grid-cols-3">
          {PUBLISHER_FIELDS.map(field => (
            <FieldLabel key={field} label={publisherText(lang, field)}>
              <input
                dir={field.endsWith('_ar') ? 'auto' : 'ltr'}
                data-testid={`publisher-${field}`}
                value={shown(field)}
                onChange={({ target }) => setTyped({ ...typed, [field]: target.value })}
                className={inputCls}
              />
            </FieldLabel>
          ))}
        </div>
      </Form>
    </section>
  )
}
