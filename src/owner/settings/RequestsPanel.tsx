/*
 * Puts the queue of requests above three forms that share one useOperatorSettings, so a save in
 * one of them reloads the settings for all three.
 */
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { ServiceRequestsQueue } from '../requests/ServiceRequestsQueue'
import { SupportChannelsForm } from '../requests/SupportChannelsForm'
import { PublisherInfoPanel } from './PublisherInfoPanel'
import { useOperatorSettings } from './useOperatorSettings'
import { VatRatePanel } from './VatRatePanel'

/** What companies ask of the operator, and below it what he tells them of himself. */
export const RequestsPanel = () => (
  <div data-testid="customer-requests" className="grid grid-cols-1 gap-6">
    <ServiceRequestsQueue />
    <OperatorSettings />
  </div>
)

function OperatorSettings() {
  const { settings, loading, error, reload, save } = useOperatorSettings()
  // The error replaces the forms only while loading holds. Once there are settings, an error
  // leaves the forms and what is typed in them standing.
  if (loading) return error ? <NotLoaded id="requests" onRetry={reload} /> : <ScreenLoading />
  // The fallback rate applies only where none is stored; a stored 0 stays 0.
  return (
    <div className="grid grid-cols-1 gap-4">
      <SupportChannelsForm settings={settings} save={save} />
      <PublisherInfoPanel settings={settings} save={save} />
      <VatRatePanel percent={settings.vat_percent ?? VAT_PERCENT} save={save} />
    </div>
  )
}
