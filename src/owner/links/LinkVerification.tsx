import { useCallback, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { HoldingLink } from '../../foundation/backend/schema'
import { useAnswer } from '../../foundation/backend/useAnswer'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FindInput, findAmong } from '../../foundation/forms/FindInput'
import { typingPause } from '../../foundation/forms/typingPause'
import { Notice } from '../../foundation/kit/notices/Notice'
import { inputCls } from '../../foundation/kit/theme'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { namesApart } from '../../foundation/records/namesakes'
import { useLanguage } from '../../foundation/text/language'
import type { ListedCompany } from '../jsonColumns'
import { holdingText } from './texts'

const OFFERED = 8

interface LinkVerificationProps {
  link: HoldingLink
  call: (request: PromiseLike<{ error: { message: string } | null }>, done: 'fwd' | 'rej') => Promise<boolean>
}

/** Names the company that a request concerns, and vouches for whoever asks. */
export function LinkVerification({ link, call }: LinkVerificationProps) {
  const { lang } = useLanguage()
  const { id, holding_tenant, holding_cr, sub_cr } = link
  const [subsidiary, setSubsidiary] = useState('')
  const [verified, setVerified] = useState(false)
  const holdingRegister = useAnswer(holding_tenant, recordedRegister)
  const subsidiaryRegister = useAnswer(subsidiary || undefined, recordedRegister)
  const find = useCallback(
    async (text: string, signal: AbortSignal) => {
      if (!(await typingPause(text, signal))) return []
      const offered = (
        companies: Pick<ListedCompany, 'tenant_id' | 'company_name' | 'email' | 'zatca_cr_number'>[],
      ) => {
        const called = companies
          .filter(({ tenant_id }) => tenant_id !== holding_tenant)
          .map(({ tenant_id, company_name, email, zatca_cr_number }) => ({
            id: tenant_id,
            name: `${company_name || email} · ${zatca_cr_number || '—'}`,
            mark: email,
          }))
        return [...namesApart(called)].map(([value, label]) => ({ value, label }))
      }
      const { data: matching } = await supabase
        .from('tenant_companies')
        .select('tenant_id, company_name, email, zatca_cr_number')
        .eq('zatca_cr_number', sub_cr)
        .throwOnError()
      if (offered(matching).length > 0) return findAmong(offered(matching))(text, signal)
      const { data } = await supabase
        .rpc('tenant_companies_page', { p_q: text.trim() || null, p_limit: OFFERED + 1, p_sums: false })
        .throwOnError()
      return offered(data.rows).slice(0, OFFERED)
    },
    [holding_tenant, sub_cr],
  )

  return (
    <DecisionForm
      id="stklink"
      of={id}
      minor
      reasonLabel={holdingText(lang, 'note')}
      placeholder={holdingText(lang, 'note_hint')}
      decisions={[
        { key: 'fwd', label: holdingText(lang, 'fwd'), reason: 'welcome', incomplete: !subsidiary || !verified },
        { key: 'rej', label: holdingText(lang, 'rej'), danger: true },
      ]}
      onDecide={(text, step: 'fwd' | 'rej') =>
        call(
          step === 'rej'
            ? supabase.rpc('stk_link_reject', { p_link: id, p_reason: text })
            : supabase.rpc('stk_link_forward', {
                p_link: id,
                p_sub_tenant: subsidiary,
                p_verified: verified,
                p_note: text,
              }),
          step,
        )
      }
    >
      {holdingRegister !== undefined && holdingRegister !== holding_cr && (
        <Notice tone="risk" testId="stklink-warn" className="mb-3">
          {holdingText(lang, holdingRegister ? 'wrong_holding' : 'unknown_holding')}
        </Notice>
      )}
      <FieldLabel label={holdingText(lang, 'pick')}>
        <FindInput
          data-testid={`stklink-pick-${id}`}
          value={subsidiary}
          find={find}
          onFound={setSubsidiary}
          className={inputCls}
        />
      </FieldLabel>
      {subsidiaryRegister !== undefined && subsidiaryRegister !== sub_cr && (
        <Notice tone="warn" className="mb-3">
          {holdingText(lang, 'wrong_subsidiary')}
        </Notice>
      )}
      <CheckField
        testId={`stklink-ok-${id}`}
        checked={verified}
        onChange={setVerified}
        label={holdingText(lang, 'verified')}
        className="mb-2"
      />
    </DecisionForm>
  )
}

/** The register that the operator recorded for a company, empty where he recorded none. */
async function recordedRegister(company: string): Promise<string | undefined> {
  const recorded = supabase.from('tenant_companies').select('zatca_cr_number').eq('tenant_id', company)
  const { data } = await recorded.maybeSingle()
  return data ? (data.zatca_cr_number ?? '') : undefined
}
