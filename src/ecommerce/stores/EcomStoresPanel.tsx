/*
 * Lists the stores with their API keys and opens the dialogs that change them. Stores and keys
 * come from two shared tables and are joined here by store_id, one StoreCard around one
 * StoreKeyList. Three pieces of state decide which dialog is open: the store being edited, the
 * store that gets a key, and the key just made. A new key travels from NewKeyDialog through onMade
 * into this state and from there to PlainKeyDialog.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import type { EcomStore } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { EmptyCard } from '../../foundation/kit/notices/EmptyState'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScrollArea } from '../../foundation/kit/screens/ScrollArea'
import { compactBtnCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { ECOM_API_BASE } from '../connect/trackingLine'
import { storeTable, useCanEditStores } from '../storeTables'
import { NewKeyDialog, PlainKeyDialog } from './KeyDialogs'
import { StoreCard } from './StoreCard'
import { StoreDialog } from './StoreDialog'
import { StoreKeyList } from './StoreKeyList'
import { KEY_PREFIX, keyTable } from './storeKeys'
import { useStoreText } from './texts'

/**
 * Kept as a string because its braces would be read as expressions in JSX. The lines start at the
 * margin since the pre element shows each leading space. Address and key prefix come from the
 * constants the code itself uses, so the example follows them.
 */
const EXAMPLE = `GET  ${ECOM_API_BASE}/catalog
POST ${ECOM_API_BASE}/orders
x-api-key: ${KEY_PREFIX}…

{ "external_id": "W-1001",
  "customer": { "name": "…", "phone": "…" },
  "items": [ { "listing_id": "…", "qty": 1 } ] }`

interface EcomStoresPanelProps {
  openTab: (tab: string) => void
}

/** The company's stores, each with the keys of its servers. */
export function EcomStoresPanel({ openTab }: EcomStoresPanelProps) {
  const text = useStoreText()
  // Without this right the buttons for new stores, editing and keys are left out, while the lists
  // stay readable.
  const canEdit = useCanEditStores()
  const { rows: stores, ...source } = useKeptTable(storeTable)
  // onRetry is only set when there is something to retry, which is how an empty list after a
  // failed load is told from a company with no stores.
  const { loading, onRetry } = listState(source)
  const { rows: keys } = useKeptTable(keyTable)
  // 'new' opens an empty form, a store opens its own, and undefined means closed. The dialog
  // mounts afresh on each opening, so its form never carries over earlier typing.
  const [editing, setEditing] = useState<EcomStore | 'new'>()
  const [keyFor, setKeyFor] = useState<EcomStore>()
  // Held here and not in NewKeyDialog, so that the key outlives that dialog. Closing
  // PlainKeyDialog empties it, and the page has no other copy to show again.
  const [plainKey, setPlainKey] = useState('')

  // While loading, neither the empty card nor the retry notice appears, so nobody is told there
  // are no stores too early. An archived store keeps its key list but offers no new key. Leaving
  // onEdit undefined is what removes the edit button from a card.
  return (
    <>
      <PageHeading
        title={text('stores')}
        actions={
          <>
            <button
              type="button"
              data-testid="ecs-guide"
              onClick={() => openTab('connect')}
              className={secondaryBtnCls}
            >
              {text('open_guide')}
            </button>
            {canEdit && (
              <button type="button" data-testid="ecs-new" onClick={() => setEditing('new')} className={primaryBtnCls}>
                <Plus aria-hidden className="size-4" />
                {text('new_store')}
              </button>
            )}
          </>
        }
      />
      {!loading &&
        stores.length === 0 &&
        (onRetry ? <NotLoaded id="ecs" onRetry={onRetry} /> : <EmptyCard text={text('none')} />)}
      <div className="mt-4 grid items-start gap-4 xl:grid-cols-2">
        {stores.map(store => (
          <StoreCard key={store.id} store={store} onEdit={canEdit ? () => setEditing(store) : undefined}>
            <div className="mb-2 flex min-h-8 items-center gap-3">
              <h4 className="grow font-medium text-slate-700 text-sm">{text('keys')}</h4>
              {canEdit && store.status !== 'archived' && (
                <button
                  type="button"
                  data-testid={`eck-new-${store.slug}`}
                  onClick={() => setKeyFor(store)}
                  className={`${secondaryBtnCls} ${compactBtnCls}`}
                >
                  {text('new_key')}
                </button>
              )}
            </div>
            <StoreKeyList keys={keys.filter(key => key.store_id === store.id)} canEdit={canEdit} />
          </StoreCard>
        ))}
      </div>
      {stores.length > 0 && (
        <details className="mt-6 text-slate-700 text-sm">
          <summary className="cursor-pointer font-medium">{text('how')}</summary>
          <p className="my-2 max-w-prose leading-6">{text('how_steps')}</p>
          <p className="my-2">{text('how_note')}</p>
          <ScrollArea dir="ltr" className="rounded-lg bg-slate-100 p-3">
            <pre className="text-xs">{EXAMPLE}</pre>
          </ScrollArea>
        </details>
      )}
      {editing && <StoreDialog store={editing === 'new' ? undefined : editing} onClose={() => setEditing(undefined)} />}
      {keyFor && <NewKeyDialog store={keyFor} onMade={setPlainKey} onClose={() => setKeyFor(undefined)} />}
      {plainKey && <PlainKeyDialog value={plainKey} onClose={() => setPlainKey('')} />}
    </>
  )
}
