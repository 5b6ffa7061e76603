/*
 * Leads through the connection of one store: the page picks the store, and StoreConnection gathers
 * its checklist, values, keys and tracking. The checklist is worked out from the store's row, the
 * shared table of keys and figures from the backend; the last two are asked for again at intervals
 * until every step is done. A newly made key goes from its dialog into the state of
 * StoreConnection, and from there to ConnectionKit. The map, the samples and the reference below
 * don't depend on a store and are shown without one too.
 */
import { type ReactNode, useEffect, useState } from 'react'
import type { EcomStore } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { useLanguage } from '../../foundation/text/language'
import { StoreSelect } from '../StoreSelect'
import { NewKeyDialog, PlainKeyDialog } from '../stores/KeyDialogs'
import { StoreKeyList } from '../stores/StoreKeyList'
import { keyTable } from '../stores/storeKeys'
import { storeTable, useCanEditStores } from '../storeTables'
import { ChecklistCard } from './ChecklistCard'
import { CodeSamples } from './CodeSamples'
import { ConnectionKit } from './ConnectionKit'
import { connectionChecklist } from './connectionChecklist'
import { GuideReference } from './GuideReference'
import { CONNECTION_MAP_STAGES } from './guideContent'
import { NewStoreForm } from './NewStoreForm'
import { TrackingCard } from './TrackingCard'
import { useConnectText } from './texts'

const LOOK_AGAIN_MS = 10_000

interface ConnectionGuideProps {
  /**
   * Handed down unchanged to the buttons of the checklist.
   */
  openTab: (tab: string) => void
}

/** All that connects a store, on one page: for the company, and for the developer of the store. */
export function ConnectionGuide({ openTab }: ConnectionGuideProps) {
  const text = useConnectText()
  const canEdit = useCanEditStores()
  const { rows: stores, loading } = useKeptTable(storeTable)
  // Archived stores are neither offered in the select nor taken as the default.
  const open = stores.filter(({ status }) => status !== 'archived')
  const [chosen, setChosen] = useState('')
  // Opens the form for a further store. While there are no stores at all the form shows without
  // it, and then it gets no onClose.
  const [adding, setAdding] = useState(false)
  // Worked out on each render rather than stored, so it follows the table: if the chosen id isn't
  // among the rows, the first open store takes its place. Undefined while there is no such store,
  // and then StoreConnection is left out.
  const store = stores.find(({ id }) => id === chosen) ?? open[0]

  return (
    <div className="grid gap-4">
      <PageHeading title={text('title')} />
      <p className="max-w-5xl text-slate-700 text-sm leading-6">
        <strong className="block font-semibold text-slate-900">{text('intro')}</strong>
        {text('intro_note')} {!store && !loading && text('no_store')}
      </p>
      {store && (
        <StoreConnection key={store.id} store={store} canEdit={canEdit} openTab={openTab}>
          <StoreSelect
            data-testid="ecg-choose"
            none={text('choose_store')}
            stores={open}
            value={store.id}
            onChoose={setChosen}
          />
          {canEdit && !adding && (
            <button
              type="button"
              data-testid="ecg-add"
              onClick={() => setAdding(true)}
              className={`${secondaryBtnCls} ${compactBtnCls}`}
            >
              {text('another_store')}
            </button>
          )}
        </StoreConnection>
      )}
      {canEdit && !loading && (stores.length === 0 || adding) && (
        <NewStoreForm onSaved={() => setChosen('')} onClose={stores.length > 0 ? () => setAdding(false) : undefined} />
      )}
      <ConnectionMap />
      <CodeSamples />
      <GuideReference />
    </div>
  )
}

/**
 * Sets out the stages of a connection as a table. Sorting is off, because the order of the rows is
 * the order of the work.
 */
function ConnectionMap() {
  const { lang } = useLanguage()
  const text = useConnectText()
  // The number comes from the position, so the texts must not carry one: the first stage gets "1.
  // " before its name.
  const rows = CONNECTION_MAP_STAGES[lang].map(([stage, what, where], at) => ({
    stage: `${at + 1}. ${stage}`,
    what,
    where,
  }))
  return (
    <DashCard title={text('map')}>
      <DataTable
        noSort
        cols={[
          { key: 'stage', label: text('stage'), strong: true },
          { key: 'what', label: text('what') },
          { key: 'where', label: text('where') },
        ]}
        rows={rows}
      />
    </DashCard>
  )
}

/**
 * Besides openTab it takes the store that the page has settled on, so nothing in here has to deal
 * with a missing one.
 */
interface StoreConnectionProps extends ConnectionGuideProps {
  store: EcomStore
  canEdit: boolean
  children: ReactNode
}

/** How far one store is, with its values, its keys and its visitors. A key made here is shown for this store alone. */
function StoreConnection({ store, canEdit, openTab, children }: StoreConnectionProps) {
  const text = useConnectText()
  // Not narrowed to the store at this point: StoreKeyList gets only the keys with its id, while
  // connectionChecklist gets them all together with the store.
  const { rows: keys } = useKeptTable(keyTable)
  const { figures, retry } = useFigures('ecom_connection', { p_store: store.id })
  const [naming, setNaming] = useState(false)
  // Held in memory by this component alone. The page gives it the store's id as React key, so
  // choosing another store mounts it afresh and drops the key instead of showing it beside the
  // wrong store.
  const [plainKey, setPlainKey] = useState('')
  // Apart from plainKey, so that closing the dialog hides only the dialog; ConnectionKit still has
  // the key to copy.
  const [showing, setShowing] = useState(false)
  // The checklist expects rows of listings, but the figures only tell whether something is
  // published. One row with this store's id carries that answer; until the figures are there, the
  // list is empty.
  const listings = figures?.published ? [{ store_id: store.id, published: true }] : []
  const checklist = connectionChecklist(store, keys, listings, figures?.calls ?? [])

  // Whoever tries the samples beside this page sees them arrive.
  const isComplete = checklist.done === checklist.total
  // A complete checklist sets no timer. The cleanup stops the running one when the last step is
  // done, when retry changes, and when the store is switched or the page is left; without it,
  // timers would pile up.
  useEffect(() => {
    if (isComplete) return
    const timer = setInterval(() => {
      // A hidden tab skips its turn but keeps the timer, so it asks again within ten seconds of
      // being looked at.
      if (document.visibilityState !== 'visible') return
      // Both are needed, as the checklist draws on the figures as well as on the keys. The store's
      // own row isn't fetched again here.
      retry()
      keyTable.actions.refresh()
    }, LOOK_AGAIN_MS)
    return () => clearInterval(timer)
  }, [isComplete, retry])

  return (
    <>
      <ChecklistCard checklist={checklist} openTab={openTab}>
        {children}
      </ChecklistCard>
      <ConnectionKit store={store} plainKey={plainKey} />
      <div className="grid items-start gap-4 xl:grid-cols-2">
        <DashCard
          title={text('keys')}
          action={
            canEdit && (
              <button
                type="button"
                data-testid="ecg-key"
                onClick={() => setNaming(true)}
                className={`${secondaryBtnCls} ${compactBtnCls}`}
              >
                {text('create_full')}
              </button>
            )
          }
        >
          <p className="mb-3 text-slate-600 text-sm">{text('keys_note')}</p>
          <StoreKeyList keys={keys.filter(key => key.store_id === store.id)} canEdit={false} />
        </DashCard>
        <TrackingCard store={store} canEdit={canEdit} />
      </div>
      {naming && (
        <NewKeyDialog
          full
          store={store}
          onMade={key => {
            // Also fills the key's row in ConnectionKit, which shows a note instead of a value
            // until then.
            setPlainKey(key)
            setShowing(true)
          }}
          onClose={() => setNaming(false)}
        />
      )}
      {showing && <PlainKeyDialog value={plainKey} onClose={() => setShowing(false)} />}
    </>
  )
}
