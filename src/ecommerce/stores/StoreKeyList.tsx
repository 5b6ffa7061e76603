/*
 * Shows the keys it is given as rows with name, prefix, permissions, state and last use, and lets
 * an editor revoke one. The parent has already picked the keys of a single store. Revoking goes
 * through revokeKey to the shared key table, so the list keeps no state of its own.
 */
import type { EcomStoreKey } from '../../foundation/backend/schema'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { Badge } from '../../foundation/kit/Badge'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { keyUsable } from '../storeForm'
import { revokeKey } from './storeKeys'
import { useStoreText } from './texts'

/** The keys of a store: what each may do, and whether anybody calls with it. */
export function StoreKeyList({ keys, canEdit }: { keys: EcomStoreKey[]; canEdit: boolean }) {
  const text = useStoreText()
  // An empty list gets a sentence in place of an empty ul. It comes after the hook, which must run
  // on each render.
  if (keys.length === 0) return <p className="text-slate-500 text-sm">{text('no_keys')}</p>
  return (
    <ul className="grid gap-2">
      {keys.map(key => {
        // One answer decides both the badge and the revoke button, so a key marked as revoked
        // cannot be revoked a second time.
        const usable = keyUsable(key)
        // Any permission other than catalog:read is labelled as sending orders, so a third one in
        // SCOPES needs a case here. The time of last use is cut to 16 characters, the length of
        // '2026-05-03 15:00', which drops the seconds. Revoking sets active to false and does not
        // delete the key, and it waits for the user to confirm.
        return (
          <AboutRecord key={key.id}>
            <li data-testid={`eck-row-${key.id}`} className="flex flex-wrap items-center gap-2 text-sm">
              <strong className="font-medium text-slate-900">
                <RecordName>{key.name}</RecordName>
              </strong>
              <bdi dir="ltr" className="text-slate-500">
                {key.key_prefix}…
              </bdi>
              {key.scopes.map(scope => (
                <Badge key={scope} tone="info" text={text(scope === 'catalog:read' ? 'reads' : 'sends')} />
              ))}
              <Badge tone={usable ? 'good' : 'risk'} text={text(usable ? 'usable' : 'revoked')} />
              <span className="grow text-slate-500 text-xs">
                {key.last_used_at ? (
                  <>
                    {text('last_used')}: <bdi dir="ltr">{riyadhTimestamp(key.last_used_at).slice(0, 16)}</bdi>
                  </>
                ) : (
                  text('never_used')
                )}
              </span>
              {canEdit && usable && (
                <span className="ms-auto">
                  <RowConfirmButton
                    testId={`eck-revoke-${key.id}`}
                    label={text('revoke')}
                    question={text('revoke_sure')}
                    onConfirm={() => revokeKey(key)}
                  />
                </span>
              )}
            </li>
          </AboutRecord>
        )
      })}
    </ul>
  )
}
