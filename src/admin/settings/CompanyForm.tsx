import { ImageUp } from 'lucide-react'
import { type ChangeEvent, useState } from 'react'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { cardCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { setWeekStart, weekStart } from '../../foundation/lists/filters/periods'
import { useLanguage } from '../../foundation/text/language'
import type { CompanyDetails } from './companyDetails'
import { resizeLogoFile } from './companyLogo'
import { settingsText } from './texts'

interface CompanyFormProps {
  details: CompanyDetails
  change: (changes: Partial<CompanyDetails>) => void
  save: () => Promise<boolean>
}

export function CompanyForm({ details, change, save }: CompanyFormProps) {
  const { t, lang } = useLanguage()

  const bind = (key: keyof CompanyDetails) => ({
    'data-testid': `settings-${key}`,
    value: details[key],
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => change({ [key]: target.value }),
    className: inputCls,
  })

  return (
    <Form
      id="settings"
      recordName={settingsText(lang, 'settings')}
      onSave={save}
      saveLabel={t('save_settings')}
      className={`${cardCls} p-4`}
    >
      <FieldLabel label={t('company_name')}>
        <input {...bind('company_name')} autoComplete="organization" />
      </FieldLabel>
      <FieldLabel label={t('tax_number')}>
        <input {...bind('tax_number')} dir="ltr" inputMode="numeric" placeholder="000000000000003" />
      </FieldLabel>
      <FieldLabel label={t('cr_number')}>
        <input {...bind('cr_number')} dir="ltr" inputMode="numeric" />
      </FieldLabel>
      <FieldLabel label={t('address')}>
        <input {...bind('address')} autoComplete="street-address" />
      </FieldLabel>
      <FieldLabel label={t('phone')}>
        <input {...bind('phone')} dir="ltr" type="tel" autoComplete="tel" />
      </FieldLabel>
      <WeekStartField />
      <LogoField logo={details.logo} onChange={logo => change({ logo })} />
    </Form>
  )
}

/** Belongs to the device, not to the company, and is kept at once. */
function WeekStartField() {
  const { lang } = useLanguage()
  const [day, setDay] = useState(weekStart)
  return (
    <FieldLabel label={settingsText(lang, 'week_start')}>
      <select
        data-testid="settings-week-start"
        // Of no form, so that nobody is asked to save it.
        form=""
        value={day}
        onChange={({ target }) => {
          setWeekStart(target.value)
          setDay(weekStart())
        }}
        className={inputCls}
      >
        <option value="sat">{settingsText(lang, 'week_sat')}</option>
        <option value="sun">{settingsText(lang, 'week_sun')}</option>
      </select>
    </FieldLabel>
  )
}

function LogoField({ logo, onChange }: { logo: string; onChange: (logo: string) => void }) {
  const { t } = useLanguage()
  const [busy, setBusy] = useState(false)

  async function pick({ target }: ChangeEvent<HTMLInputElement>) {
    const [file] = target.files ?? []
    // So that the same file can be picked again.
    target.value = ''
    if (!file) return
    setBusy(true)
    try {
      onChange(await resizeLogoFile(file))
    } catch {
      // What isn't a picture leaves the logo as it was.
    }
    setBusy(false)
  }

  return (
    <div className="mb-4">
      <p className="mb-1.5 text-sm font-medium text-slate-600">{t('company_logo')}</p>
      <div className="flex items-center gap-4">
        {logo && (
          <img
            src={logo}
            alt={t('company_logo')}
            data-testid="settings-logo"
            className="size-16 shrink-0 rounded-lg border border-slate-200 object-contain p-1"
          />
        )}
        <label
          className={`${secondaryBtnCls} focus-within:outline-2 focus-within:outline-offset-2 focus-within:outline-brand`}
        >
          <ImageUp aria-hidden className="size-4" />
          {busy ? '...' : t('upload_logo')}
          <input
            type="file"
            accept="image/*"
            data-testid="settings-logo-file"
            disabled={busy}
            onChange={pick}
            className="sr-only"
          />
        </label>
      </div>
      {/* The picture is part of what the form would lose. */}
      <input type="hidden" value={logo} />
      <p className="mt-2 text-xs text-slate-500">{t('logo_resize_note')}</p>
    </div>
  )
}
