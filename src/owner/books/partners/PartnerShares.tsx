import { useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import type { PlatformPartner } from '../../../foundation/backend/schema'
import { DashCard } from '../../../foundation/dashboard/DashCard'
import { AmountInput } from '../../../foundation/forms/AmountInput'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { Form } from '../../../foundation/forms/Form'
import { StepButton } from '../../../foundation/forms/StepButton'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { Badge } from '../../../foundation/kit/Badge'
import { Modal } from '../../../foundation/kit/dialogs/Modal'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { useLanguage } from '../../../foundation/text/language'
import { num, roundCents } from '../../../foundation/text/numbers'
import { useEntryId } from '../../useEntryId'
import { booksChanged, ownerAudit } from '../useBooks'
import { activeShareTotal, sharesComplete } from './partnerStatements'
import { partnerText } from './texts'

interface PartnerSharesProps {
  partners: PlatformPartner[]
  loading: boolean
}

/** The partners with the share of each, as they agreed. */
export function PartnerShares({ partners, loading }: PartnerSharesProps) {
  const { lang } = useLanguage()
  const [adding, setAdding] = useState(false)
  const complete = sharesComplete(partners)
  return (
    <DashCard
      testId="partners-card"
      title={
        <span className="flex flex-wrap items-center gap-2">
          {partnerText(lang, 'partners')}
          <span data-testid="shares-total">
            <Badge
              tone={complete ? 'good' : 'risk'}
              text={`${partnerText(lang, 'total')} ${activeShareTotal(partners)}%`}
            />
          </span>
        </span>
      }
      action={
        <button
          type="button"
          data-testid="partner-new"
          onClick={() => setAdding(true)}
          className={`${secondaryBtnCls} shrink-0`}
        >
          {partnerText(lang, 'add')}
        </button>
      }
    >
      {!complete && !loading && (
        <Notice tone="warn" testId="shares-warning">
          {partnerText(lang, 'shares_warning')}
        </Notice>
      )}
      {partners.length === 0 && !loading && (
        <p className="mt-2 text-slate-600 text-sm leading-6">{partnerText(lang, 'no_partners')}</p>
      )}
      <ul>
        {partners.map(partner => (
          <PartnerRow key={`${partner.id} ${partner.share_percent}`} partner={partner} />
        ))}
      </ul>
      {adding && <PartnerForm place={partners.length} onClose={() => setAdding(false)} />}
    </DashCard>
  )
}

/** A partner, whose share is stored when its field is left. */
function PartnerRow({ partner }: { partner: PlatformPartner }) {
  const { lang } = useLanguage()
  const { id, name, share_percent, active } = partner
  const [typed, setTyped] = useState(String(share_percent))

  async function change(changes: Partial<Pick<PlatformPartner, 'share_percent' | 'active'>>) {
    const { error } = await supabase.from('platform_partners').update(changes).eq('id', id)
    if (error) tellFailure(error)
    booksChanged(error)
    return !error
  }

  async function saveShare() {
    const share = roundCents(num(typed))
    if (share < 0 || share > 100) return showToast(partnerText(lang, 'not_a_percent'))
    setTyped(String(share))
    if (share === share_percent) return
    if (await change({ share_percent: share })) ownerAudit('partner_share', name, { from: share_percent, to: share })
  }

  return (
    <li
      data-testid={`partner-${id}`}
      className="flex flex-wrap items-center gap-x-4 gap-y-1 border-slate-100 border-t py-1.5 text-sm first:border-t-0"
    >
      <span className="min-w-24 grow basis-0 font-medium text-slate-900">
        <bdi>{name}</bdi>
      </span>
      <span dir="ltr" className="flex items-center gap-1.5">
        <AmountInput
          aria-label={`${partnerText(lang, 'share_percent')}: ${name}`}
          data-testid={`share-${id}`}
          value={typed}
          onText={setTyped}
          onBlur={saveShare}
          className={`${inputCls} w-20!`}
        />
        %
      </span>
      <StepButton
        testId={`partner-toggle-${id}`}
        aria-pressed={active}
        onStep={() => change({ active: !active })}
        look={`${secondaryBtnCls} ${compactBtnCls} min-w-20`}
      >
        {partnerText(lang, active ? 'active' : 'inactive')}
      </StepButton>
    </li>
  )
}

function PartnerForm({ place, onClose }: { place: number; onClose: () => void }) {
  const { lang } = useLanguage()
  const [name, setName] = useState('')
  const [share, setShare] = useState('')
  const idOf = useEntryId()

  async function save() {
    const { error } = await supabase
      .from('platform_partners')
      .upsert(
        { id: idOf([name, share]), name: name.trim(), share_percent: Number(share), sort: place },
        { onConflict: 'id', ignoreDuplicates: true },
      )
    if (error) {
      tellFailure(error)
      return false
    }
    ownerAudit('partner_add', name.trim(), { share })
    showToast(partnerText(lang, 'partner_saved'), 'success')
    booksChanged()
  }

  return (
    <Modal open size="sheet" testId="partner-drawer" title={partnerText(lang, 'new_partner')} onClose={onClose}>
      <Form id="pf" recordName={null} onSave={save}>
        <FieldLabel label={partnerText(lang, 'name')}>
          <input
            required
            dir="auto"
            data-testid="pf-name"
            value={name}
            onChange={({ target }) => setName(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={partnerText(lang, 'share_percent')}>
          <AmountInput
            required
            pattern="100(\.0+)?|\d{1,2}(\.\d{1,2})?"
            title="0 – 100"
            data-testid="pf-share"
            value={share}
            onText={setShare}
          />
        </FieldLabel>
      </Form>
    </Modal>
  )
}
