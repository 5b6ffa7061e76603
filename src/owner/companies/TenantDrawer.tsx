/*
 * Opens a sheet for one company with a tab each for access, electronic invoices and contact. The
 * chosen tab comes from the shared openedCompany store, and the company's record from useCompany
 * by its id. Changing tabs first asks confirmDiscard, and a no leaves the tab as it is. Only the
 * selected tab is mounted, so leaving one loses its own state, such as a temporary password on
 * display.
 */
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { ZatcaOnboardingHub } from '../onboarding/ZatcaOnboardingHub'
import { COMPANY_TABS, type CompanyTab, closeCompany, openedCompany } from './openCompany'
import { TenantAccessTab } from './TenantAccessTab'
import { TenantContactTab } from './TenantContactTab'
import { companyText } from './texts'
import { useCompany } from './useCompany'

/** What the operator does for one company. */
export function TenantDrawer({ id }: { id: string }) {
  const { lang } = useLanguage()
  // Kept in the store and not in local state, so that whatever opens a company can also choose the
  // tab.
  const tab = useStore(openedCompany, opened => opened.tab)
  const { company, reload } = useCompany(id)
  // Stands after all the hooks, whose number must not change between renders once the company
  // arrives.
  if (!company) return null

  return (
    <Modal
      open
      size="sheet"
      wide
      testId="tenant-drawer"
      title={<bdi>{company.company_name || company.email}</bdi>}
      onClose={closeCompany}
    >
      <p dir="ltr" className="-mt-2 mb-3 truncate text-slate-600 text-sm rtl:text-right">
        {company.email}
      </p>
      <TabBar
        label={companyText(lang, 'tab_access')}
        testId="tab"
        tabs={COMPANY_TABS.map(key => ({ key, label: companyText(lang, `tab_${key}`) }))}
        selected={tab}
        onSelect={next => confirmDiscard() && openedCompany.set({ tab: next as CompanyTab })}
      />
      <div className="mt-5">
        {tab === 'access' && <TenantAccessTab email={company.email ?? ''} />}
        {tab === 'zatca' && <ZatcaOnboardingHub company={company} reload={reload} />}
        {tab === 'contact' && <TenantContactTab company={company} />}
      </div>
    </Modal>
  )
}
