import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { PageHeading } from '../../foundation/kit/PageHeading'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { useConsoleText } from '../texts'
import { PublisherInfoPanel } from './PublisherInfoPanel'
import { useOperatorSettings } from './useOperatorSettings'
import { VatRatePanel } from './VatRatePanel'

/** What companies ask of the operator, and what he tells them of himself. */
export function RequestsPanel() {
  const text = useConsoleText()
  const { settings, loading, error, reload, save } = useOperatorSettings()
  if (loading) return error ? <NotLoaded id="requests" onRetry={reload} /> : <ScreenLoading />
  return (
    <div className="grid gap-4">
      <PageHeading title={text('nav_requests')} />
      <PublisherInfoPanel settings={settings} save={save} />
      <VatRatePanel percent={settings.vat_percent ?? 15} save={save} />
    </div>
  )
}
