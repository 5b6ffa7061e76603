/*
 * Shows the line that a store's pages need for counting visitors, or a button that turns the
 * counting on. Which of the two appears depends only on whether the store's row yields a line. The
 * button therefore changes the store on the backend and then refreshes the shared table, and the
 * new row brings the line into view.
 */
import type { EcomStore } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { StepButton } from '../../foundation/forms/StepButton'
import { callEcomRpc } from '../callEcomRpc'
import { storeTable } from '../storeTables'
import { CopyButton } from './CopyButton'
import { useConnectText } from './texts'
import { trackingLineOf } from './trackingLine'

/**
 * A refusal or an error comes back as null after callEcomRpc has told of it, so nothing is left to
 * do then. After a success the refresh is what makes the card change, since it keeps no state of
 * its own.
 */
async function enableTracking({ id }: EcomStore): Promise<void> {
  if (await callEcomRpc('ecom_enable_tracking', { p_store: id, p_on: true })) await storeTable.actions.refresh()
}

/** Has a store's visitors counted, by one line in its pages. */
export function TrackingCard({ store, canEdit }: { store: EcomStore; canEdit: boolean }) {
  const text = useConnectText()
  const line = trackingLineOf(store)
  return (
    <DashCard
      title={text('tracking')}
      action={
        !line &&
        canEdit && (
          <StepButton testId="ecg-track" onStep={() => enableTracking(store)}>
            {text('enable_tracking')}
          </StepButton>
        )
      }
    >
      <div className="grid gap-3 text-slate-700 text-sm">
        {line ? (
          <>
            <p>{text('paste_line')}</p>
            <div className="flex items-start gap-3">
              <code
                dir="ltr"
                data-testid="ecg-line"
                className="min-w-0 grow break-all rounded-lg bg-slate-100 p-3 text-xs"
              >
                {line}
              </code>
              <CopyButton testId="ecg-line-copy" value={line} />
            </div>
            {!store.domain && <p className="text-rose-700">{text('domain_missing')}</p>}
            <p className="text-slate-500 text-xs leading-5">{text('tracking_note')}</p>
          </>
        ) : (
          <p>{text('tracking_off')}</p>
        )}
      </div>
    </DashCard>
  )
}
