import { type ReactNode, useState } from 'react'
import type { CompanySettings } from '../../foundation/backend/schema'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { useScrollToHintSection } from '../../foundation/kit/screens/useNavHint'
import { useLanguage } from '../../foundation/text/language'
import { BackupCard } from '../backup/BackupCard'
import { CompanyForm } from './CompanyForm'
import { companyDetails } from './companyDetails'
import { InvoiceHeaderPreview } from './InvoiceHeaderPreview'
import { PeriodLockCard } from './PeriodLockCard'
import { PrintLayoutsCard } from './PrintLayoutsCard'
import { SampleDataCard } from './SampleDataCard'

interface SettingsScreenProps {
  /** Empty while the company has none. */
  settings: Partial<CompanySettings>
  /** Answers whether the changes were saved; the user has been told if they weren't. */
  updateSettings: (changes: Partial<CompanySettings>) => Promise<boolean>
  isAdmin?: boolean
  /** Shown at the foot of the screen. */
  extra?: ReactNode
}

/** Who the company is on its documents, how this device prints and filters, and what closes with a period. */
export function SettingsScreen({ settings, updateSettings, isAdmin = false, extra }: SettingsScreenProps) {
  const { t } = useLanguage()
  const [details, setDetails] = useState(() => companyDetails(settings))
  useScrollToHintSection('settings')

  return (
    <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
      <div className="lg:col-span-2">
        <PageHeading title={t('settings_title')} />
      </div>
      <section data-sec="lock" className="empty:hidden lg:col-span-2">
        <PeriodLockCard isAdmin={isAdmin} />
      </section>
      <section data-sec="company">
        <CompanyForm
          details={details}
          change={changes => setDetails(current => ({ ...current, ...changes }))}
          save={() => updateSettings(details)}
        />
      </section>
      <div className="grid content-start gap-4">
        <InvoiceHeaderPreview details={details} />
        <section data-sec="print-layouts">
          <PrintLayoutsCard />
        </section>
        {isAdmin && (
          <>
            <section data-sec="demo-data" className="empty:hidden">
              <SampleDataCard />
            </section>
            <section data-sec="backup">
              <BackupCard settings={settings} />
            </section>
          </>
        )}
      </div>
      {extra}
    </div>
  )
}
