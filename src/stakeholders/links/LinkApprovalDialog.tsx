/*
 * Lets the subsidiary approve a requested link, with a signed-off document as evidence. The outer
 * dialog waits for the parties and shares, because the form works out its first suggestions from
 * them once, when it mounts. From then on the form holds what the user chose, hashes the chosen
 * file in the browser, and on saving uploads it before it calls the server with the path, the hash
 * and the choices.
 */
import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { HoldingLink } from '../../foundation/backend/schema'
import { useAnswer } from '../../foundation/backend/useAnswer'
import { CheckField } from '../../foundation/forms/CheckField'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FileInput } from '../../foundation/forms/FileInput'
import { FindInput, findAmong } from '../../foundation/forms/FindInput'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls } from '../../foundation/kit/theme'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { uploadStakeholderEvidence } from '../records/attachments'
import { useParties, useShares } from '../stakeholderTables'
import { callLinkRpc } from './callLinkRpc'
import { findHoldingParty, pickMainPartner, sha256Hex } from './links'
import { linkText } from './texts'

interface LinkApprovalProps {
  link: HoldingLink
  onClose: () => void
}

/** Allows a link on behalf of the partners. */
export function LinkApprovalDialog({ link, onClose }: LinkApprovalProps) {
  const { lang } = useLanguage()
  const [parties, shares] = [useParties(), useShares()]
  // A table that is read again while it has rows still counts as ready. Otherwise a refresh would
  // unmount the form and lose what was entered. An empty table is ready once its loading ends.
  const isReady = [parties, shares].every(({ loading, rows }) => !loading || rows.length > 0)
  return (
    <Modal open wide title={linkText(lang, 'approve_title')} onClose={onClose}>
      {isReady ? <ApprovalForm link={link} /> : <ScreenLoading />}
    </Modal>
  )
}

/**
 * Reads the same tables as the dialog around it and relies on that dialog to mount it only when
 * they are ready.
 */
function ApprovalForm({ link }: Pick<LinkApprovalProps, 'link'>) {
  const { lang } = useLanguage()
  const { rows: parties } = useParties()
  const { rows: shares } = useShares()
  const today = todayISO()
  // The party that stands for the asking holding, looked up by its register number as of today.
  // Without one, auto mode isn't offered and a warning is shown.
  const holding = findHoldingParty(parties, shares, link.holding_cr, today)
  // Runs on mount only, so later changes in the tables don't overwrite the user's choices. Auto is
  // preset only when it was asked for and the holding was found: a request for 'auto' with no such
  // party starts as 'manual'.
  const [given, setGiven] = useState(() => ({
    approver: pickMainPartner(parties, shares, today, link.holding_cr)?.id ?? '',
    mode: holding && link.mode === 'auto' ? 'auto' : 'manual',
    scope: link.scope as string,
    holding: holding?.id ?? '',
  }))
  const [file, setFile] = useState<File>()
  const [attested, setAttested] = useState(false)
  // Null while no file is chosen or its hash isn't there yet, which keeps the form incomplete.
  const digest = useAnswer(file, sha256Hex) ?? null
  // Only active parties can be found as approver. The value kept is the id; the name is what is
  // searched.
  const find = useMemo(
    () => findAmong(parties.filter(({ active }) => active).map(({ id, name }) => ({ value: id, label: name }))),
    [parties],
  )
  const text = (key: Parameters<typeof linkText>[1], values = {}) => fillTemplate(linkText(lang, key), values)

  // The upload comes first because the approval carries the path it yields. A holding chosen
  // earlier stays in the state after a switch to manual, so it is sent as null unless the mode is
  // auto.
  async function approve() {
    const evidence = await uploadStakeholderEvidence(file)
    // Without a file or a stored path the approval isn't sent, so no link is approved without its
    // evidence.
    if (!file || !evidence?.file_path) return null
    return callLinkRpc(
      supabase.rpc('stk_link_approve', {
        p_link: link.id,
        p_approver_party: given.approver,
        p_mode: given.mode,
        p_scope: given.scope,
        p_holding_party: given.mode === 'auto' ? given.holding : null,
        p_evidence_name: file.name,
        p_evidence_path: evidence.file_path,
        p_evidence_sha256: digest,
        p_attest: attested,
      }),
      'approved',
    )
  }

  // The key names both the field of the state and the test id. Spreading the state keeps the other
  // choices as they are.
  const choice = (key: keyof typeof given, label: string, choices: Record<string, string>) => (
    <FieldLabel label={label}>
      <ChoiceSelect
        data-testid={`stk-approve-${key}`}
        choices={choices}
        value={given[key]}
        onChoose={value => setGiven({ ...given, [key]: value })}
      />
    </FieldLabel>
  )
  // More than one party can carry the holding's register number, so in auto mode the user picks
  // among them.
  const holders = parties.filter(({ cr_no }) => cr_no === link.holding_cr)
  // Saving needs an approver, the hash, the attestation and, in auto mode, a holding party. The
  // scope can be narrowed but not widened: 'full' is a choice only when the request asked for it,
  // while 'holding_only' is there in both cases.
  return (
    <Form
      id="stk-approve"
      recordName={null}
      saveLabel={text('approve')}
      incomplete={!given.approver || !digest || !attested || (given.mode === 'auto' && !given.holding)}
      onSave={approve}
    >
      <div className={`${cardCls} mb-4 px-4 py-3 text-sm`}>
        <p className="font-semibold text-slate-900">
          <bdi>{link.holding_name}</bdi> {ltr(link.holding_cr)}
        </p>
        <p className="text-slate-700">
          {text('requested', { mode: text(link.mode), scope: text(link.scope) })}
          {link.note && (
            <>
              {' — '}
              <bdi>{link.note}</bdi>
            </>
          )}
        </p>
      </div>
      <Notice tone="info" className="mb-4">
        {text('copied')}
      </Notice>
      <FieldLabel label={text('approver')}>
        <FindInput
          data-testid="stk-approve-approver"
          required
          value={given.approver}
          nameOf={id => parties.find(party => party.id === id)?.name}
          find={find}
          onFound={approver => setGiven({ ...given, approver })}
        />
      </FieldLabel>
      <div className="grid gap-x-4 sm:grid-cols-2">
        {choice('mode', text('mode'), { manual: text('manual_given'), ...(holding && { auto: text('auto') }) })}
        {choice('scope', text('scope'), {
          holding_only: text('holding_only'),
          ...(link.scope === 'full' && { full: text('full') }),
        })}
      </div>
      {!holding && (
        <Notice tone="warn" testId="stk-approve-manual" className="mb-4">
          {text('no_holding')}
        </Notice>
      )}
      {given.mode === 'auto' &&
        choice('holding', text('holding_party'), Object.fromEntries(holders.map(({ id, name }) => [id, name])))}
      <FieldLabel
        label={text('resolution')}
        hint={
          digest && (
            <bdi dir="ltr" className="[overflow-wrap:anywhere]">
              SHA-256: {digest}
            </bdi>
          )
        }
      >
        <FileInput data-testid="stk-approve-file" accept=".pdf,.png,.jpg,.jpeg" onFile={setFile} />
      </FieldLabel>
      <CheckField label={text('attest')} testId="stk-approve-attest" checked={attested} onChange={setAttested} />
    </Form>
  )
}
