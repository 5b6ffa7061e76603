import { useState } from 'react'
import type { NewRow, UnlockRequest } from '../../foundation/backend/schema'
import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { inputCls } from '../../foundation/kit/theme'
import {
  UNLOCK_LETTER_VERSION,
  unlockLetterText,
  unlockNotice,
  validateUnlockRequest,
} from '../../foundation/reference/lockedFinance'
import { useLanguage } from '../../foundation/text/language'
import { toLatinDigits } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { useWorkspace } from '../../foundation/workspace'
import { lockText } from './texts'

interface UnlockRequestFormProps {
  feature: UnlockRequest['feature']
  /** Null when the request wasn't saved. */
  onSend: (request: NewRow<'unlock_requests'>) => Promise<UnlockRequest | null>
}

/** The letter by which a responsible person asks the platform to open a section. */
export function UnlockRequestForm({ feature, onSend }: UnlockRequestFormProps) {
  const { lang } = useLanguage()
  const { email = '' } = useWorkspace().user
  const company = useCompanySettings()?.company_name ?? ''
  const [id] = useState(uid)
  const [name, setName] = useState('')
  const [title, setTitle] = useState('')
  const [idNumber, setIdNumber] = useState('')
  const [ack, setAck] = useState(false)

  const [fault] = validateUnlockRequest({ name, title, idNumber, ack })
  const { risk, disclaimer } = unlockNotice(feature, lang)

  async function send() {
    const requester = { name: name.trim(), title: title.trim(), idNumber }
    const sent = await onSend({
      id,
      feature,
      requester_email: email,
      company_name: company,
      status: 'pending',
      requester_name: requester.name,
      requester_title: requester.title,
      requester_id_number: idNumber,
      letter_version: UNLOCK_LETTER_VERSION,
      letter_text: unlockLetterText(feature, { ...requester, company }, lang),
    })
    if (sent) showToast(lockText(lang, 'sent'), 'success')
    return sent
  }

  return (
    <Form
      id="letter"
      recordName={null}
      onSave={send}
      check={() => fault && lockText(lang, `e_${fault}`)}
      incomplete={fault !== undefined}
      saveLabel={lockText(lang, 'send')}
      saveTestId="letter-send"
    >
      <div className="mb-5 grid gap-3 text-sm leading-6 text-slate-700">
        <Notice tone="warn" testId="letter-risk" title={`${lockText(lang, 'risks')}:`}>
          {risk}
        </Notice>
        <p data-testid="letter-disclaimer">{disclaimer}</p>
        <p className="font-medium text-slate-900">{lockText(lang, 'rec')}</p>
      </div>
      <FieldLabel label={lockText(lang, 'name')}>
        <input
          required
          data-testid="letter-name"
          value={name}
          onChange={({ target }) => setName(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel label={lockText(lang, 'job')}>
        <input
          required
          data-testid="letter-title"
          value={title}
          onChange={({ target }) => setTitle(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      <FieldLabel
        label={lockText(lang, 'idn')}
        // Ten digits are all there; before that nobody is wrong.
        error={idNumber.length === 10 && fault === 'id' && lockText(lang, 'e_id')}
      >
        <input
          required
          dir="ltr"
          inputMode="numeric"
          data-testid="letter-id"
          value={idNumber}
          onChange={({ target }) => setIdNumber(toLatinDigits(target.value).replace(/\D/g, '').slice(0, 10))}
          className={inputCls}
        />
      </FieldLabel>
      <CheckField testId="letter-ack" label={lockText(lang, 'ack')} checked={ack} onChange={setAck} />
    </Form>
  )
}
