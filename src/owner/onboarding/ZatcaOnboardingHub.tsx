/*
 * Lays out the onboarding of one company and links its steps. The company's record is the source
 * for what is shown, and each child that changes it on the server has it read again through
 * reload. Between the making of a request and the next reading, the request is held here, so that
 * the later steps can go on at once. Beside the steps, a dialog lets the status be noted by hand,
 * which writes straight to the table.
 */
import { MessageCircle } from 'lucide-react'
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { TenantCompany } from '../../foundation/backend/schema'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { StatusBadge } from '../../foundation/records/statuses'
import { isSaudiMobile, whatsAppLink } from '../../foundation/reference/phoneNumbers'
import { useLanguage } from '../../foundation/text/language'
import { companyText, ZATCA_STATUSES } from '../companies/texts'
import { ActivationSteps } from './ActivationSteps'
import { CsrForm } from './CsrForm'
import { zatcaDataRequestText } from './dataRequest'
import { onboardingText } from './texts'
import { ZatcaStatusForm } from './ZatcaStatusForm'
import { ZatcaStepCard } from './ZatcaStepCard'

interface ZatcaOnboardingHubProps {
  company: TenantCompany
  /**
   * Has the parent read the company again; the new record arrives through the company prop.
   */
  reload: () => Promise<void>
}

/** Takes a company through the authority's onboarding for electronic invoices, in five steps. */
export function ZatcaOnboardingHub({ company, reload }: ZatcaOnboardingHubProps) {
  const { lang } = useLanguage()
  // An empty text is no Saudi mobile number, so a company without a phone gets the notice in place
  // of the WhatsApp link.
  const phone = company.phone ?? ''
  const [byHand, setByHand] = useState(false)
  // Keeps the new request together with the one that was stored when the form was sent; null there
  // means that it was the company's first.
  const [generated, setGenerated] = useState<{ csr: string; before: string | null }>()
  // The one that was just made, until the company is read again.
  const stored = company.zatca_csr_base64
  // The new request counts only as long as the stored one hasn't changed. With 'A' stored and 'B'
  // just made, before is 'A' and 'B' is shown; once the reload brings another stored value, before
  // no longer matches and the stored one wins. With neither, the result is '', which keeps
  // activation disabled.
  const csr = (generated?.before === stored && generated?.csr) || stored || ''
  // Follows the language of the screen, so the client gets the letter in the language that the
  // operator is using.
  const letter = zatcaDataRequestText({ company: company.company_name, owner: company.full_name, lang })
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h2 data-testid="zatca-title" className="min-w-0 font-semibold text-slate-900">
          {companyText(lang, 'list_title')}
        </h2>
        <span data-testid="zatca-status">
          <StatusBadge of={ZATCA_STATUSES} status={company.zatca_status ?? 'not_started'} />
        </span>
      </div>
      <ZatcaStepCard step={1} title={onboardingText(lang, 'collect')}>
        <p className="mb-3 text-slate-700 text-sm leading-6">{onboardingText(lang, 'collect_body')}</p>
        {isSaudiMobile(phone) ? (
          <a
            data-testid="zatca-wa"
            href={whatsAppLink(phone, letter)}
            target="_blank"
            rel="noopener noreferrer"
            className={secondaryBtnCls}
          >
            <MessageCircle aria-hidden className="size-4" />
            {onboardingText(lang, 'send_letter')}
          </a>
        ) : (
          <Notice tone="warn" testId="zatca-wa-disabled">
            {onboardingText(lang, 'no_phone')}
          </Notice>
        )}
      </ZatcaStepCard>
      <ZatcaStepCard step={2} title={onboardingText(lang, 'generate')}>
        <CsrForm company={company} onGenerated={csr => setGenerated({ csr, before: stored })} reload={reload} />
      </ZatcaStepCard>
      <ActivationSteps companyId={company.id} csr={csr} onActivated={reload} />
      <button
        type="button"
        data-testid="zatca-by-hand"
        onClick={() => setByHand(true)}
        className={`${secondaryBtnCls} justify-self-start`}
      >
        {onboardingText(lang, 'by_hand')}
      </button>
      <Modal open={byHand} title={onboardingText(lang, 'by_hand')} onClose={() => setByHand(false)}>
        <ZatcaStatusForm
          company={company}
          save={async changes => {
            // Writes just the changed columns, so that columns left alone in the form keep what
            // others may have stored meanwhile.
            const { error } = await supabase.from('tenant_companies').update(changes).eq('id', company.id)
            // The failure is told here because the form gets no more than false, and relies on the
            // user knowing the reason by then.
            if (error) tellFailure(error)
            // Runs after a failure as well, and before the form hears the result, so the page
            // behind the dialog is current by then.
            await reload()
            return !error
          }}
        />
      </Modal>
    </div>
  )
}
