/*
 * Asks for the details of a new API key, has it made, and shows the result for copying.
 * NewKeyDialog collects name, permissions and lifetime, calls createKey and passes the plain key
 * to its parent through onMade. The parent then renders PlainKeyDialog with that value; the two
 * dialogs share no state of their own.
 */
import { useState } from 'react'
import type { EcomStore } from '../../foundation/backend/schema'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useCopy } from '../../foundation/kit/useCopy'
import { uid } from '../../foundation/text/uid'
import { createKey, SCOPES } from './storeKeys'
import { useStoreText } from './texts'

interface NewKeyProps {
  store: EcomStore
  /** A key for all that a store's server does, of which only the name is asked. */
  full?: boolean
  /** Hands over the key, which nobody can read again. */
  onMade: (key: string) => void
  onClose: () => void
}

export function NewKeyDialog({ store, full = false, onMade, onClose }: NewKeyProps) {
  const text = useStoreText()
  // uid is passed, not called, so React runs it once when the dialog mounts. A second try after a
  // failure sends the same id; making it inside save would give each try a new one.
  const [id] = useState(uid)
  const [name, setName] = useState(full ? 'Store server' : '')
  // Starts with both permissions ticked. In full mode no boxes are shown, so this starting value
  // is also what gets sent.
  const [scopes, setScopes] = useState<readonly string[]>(SCOPES)
  // Kept as the text of the input, where an empty string means no limit and is sent as null, since
  // Number('') would be 0 days.
  const [days, setDays] = useState('')
  // Needs an entry for each member of SCOPES, because the checkboxes look their labels up here.
  const scopeNames = { 'catalog:read': text('reads'), 'orders:write': text('sends') }

  async function save() {
    // Filtering SCOPES, not sending the state, keeps a fixed order. Unticking and reticking
    // catalog:read leaves the state as orders:write, catalog:read, yet catalog:read is still sent
    // first.
    const key = await createKey({
      id,
      store: store.id,
      name: name.trim(),
      days: days ? Number(days) : null,
      scopes: SCOPES.filter(scope => scopes.includes(scope)),
    })
    // A refused key is null and must not reach onMade. It is returned as well, so the form learns
    // how the save went.
    if (key) onMade(key)
    return key
  }

  // The name is measured after trimming, so spaces alone count as nothing. A full key needs two
  // characters, any other one. A key without permissions is stopped by check before save.
  return (
    <Modal open title={text(full ? 'full_key' : 'new_key')} onClose={onClose}>
      <Form
        id="eck"
        recordName={null}
        onSave={save}
        check={() => (scopes.length ? null : text('no_scope'))}
        incomplete={name.trim().length < (full ? 2 : 1)}
      >
        <FieldLabel label={text('key_name')}>
          <input
            required
            data-testid="eck-name"
            value={name}
            onChange={({ target }) => setName(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        {!full && (
          <>
            {SCOPES.map(scope => (
              <CheckField
                key={scope}
                testId={`eck-${scope}`}
                label={scopeNames[scope]}
                checked={scopes.includes(scope)}
                onChange={on => setScopes(on ? [...scopes, scope] : scopes.filter(other => other !== scope))}
              />
            ))}
            <FieldLabel label={text('days')} className="mt-2">
              <input
                type="number"
                min={1}
                max={3650}
                data-testid="eck-days"
                value={days}
                onChange={({ target }) => setDays(target.value)}
                className={inputCls}
              />
            </FieldLabel>
          </>
        )}
      </Form>
    </Modal>
  )
}

/** Shows a new key, once. */
export function PlainKeyDialog({ value, onClose }: { value: string; onClose: () => void }) {
  const text = useStoreText()
  const { copied, copy } = useCopy()
  // The key is set left to right even on an Arabic page, and select-all lets one click mark all of
  // it for copying by hand.
  return (
    <Modal open title={text('new_key')} onClose={onClose}>
      <Notice tone="warn">{text('copy_now')}</Notice>
      <code
        dir="ltr"
        data-testid="eck-plain"
        className="my-4 block select-all break-all rounded-lg bg-slate-100 p-3 text-sm"
      >
        {value}
      </code>
      <div className="flex gap-3">
        <button type="button" data-testid="eck-copy" onClick={() => copy(value)} className={primaryBtnCls}>
          {text(copied ? 'copied' : 'copy')}
        </button>
        <button type="button" data-testid="eck-close" onClick={onClose} className={secondaryBtnCls}>
          {text('close')}
        </button>
      </div>
    </Modal>
  )
}
