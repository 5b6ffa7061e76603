import type { EcomStore } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { callEcomRpc } from '../callEcomRpc'
import { CopyButton } from '../connect/CopyButton'
import { trackingLineOf } from '../connect/trackingLine'
import { storeTable, useCanEditStores } from '../storeTables'
import { useMarketingText } from './texts'

const EXAMPLE = "navo.track('product_view', { product_ref: 'SKU', product_name: '…' })"

/** Whose visitors are counted, by which line in their pages. */
export function TrackingStores({ stores }: { stores: EcomStore[] }) {
  const text = useMarketingText()
  return (
    <DashCard title={text('tracking')}>
      <div className="grid gap-3 text-slate-700 text-sm">
        <p className="max-w-prose">{text('tracking_note')}</p>
        {stores.length === 0 && <EmptyNote text={text('none')} />}
        {stores.map(store => (
          <TrackedStore key={store.id} store={store} />
        ))}
        <p>{text('calls')}:</p>
        <code dir="ltr" className="break-all rounded-lg bg-slate-100 p-3 text-xs">
          {EXAMPLE}
        </code>
        <p className="text-slate-500 text-xs leading-5">{text('calls_note')}</p>
      </div>
    </DashCard>
  )
}

function TrackedStore({ store }: { store: EcomStore }) {
  const text = useMarketingText()
  const canEdit = useCanEditStores()
  const { id, slug, name, domain, track_enabled } = store
  const line = trackingLineOf(store)

  async function toggle() {
    const done = await callEcomRpc('ecom_enable_tracking', { p_store: id, p_on: !track_enabled })
    if (done) await storeTable.actions.refresh()
  }
  return (
    <div className="grid gap-2 border-slate-200 border-t pt-3">
      <div className="flex min-h-8 flex-wrap items-center gap-2">
        <strong className="font-semibold">{name}</strong>
        <Badge tone={track_enabled ? 'good' : 'none'} text={text(track_enabled ? 'is_on' : 'is_off')} />
        {domain && (
          <bdi dir="ltr" className="text-slate-500">
            {domain}
          </bdi>
        )}
        <span className="grow" />
        {canEdit && (
          <StepButton testId={`ecm-track-${slug}`} onStep={toggle}>
            {text(track_enabled ? 'turn_off' : 'turn_on')}
          </StepButton>
        )}
      </div>
      {!domain && (
        <p className="text-amber-800">
          {text('domain_first')} (<bdi dir="ltr">shop.example.com</bdi>)
        </p>
      )}
      {line && (
        <>
          <p>{text('paste')}</p>
          <div className="flex items-start gap-3">
            <code dir="ltr" className="min-w-0 grow break-all rounded-lg bg-slate-100 p-3 text-xs">
              {line}
            </code>
            <CopyButton testId={`ecm-copy-${slug}`} value={line} />
          </div>
        </>
      )}
    </div>
  )
}
