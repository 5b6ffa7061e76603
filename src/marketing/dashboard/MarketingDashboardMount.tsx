import { useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { useTablesExist } from '../../foundation/backend/useOptionalTenantTable'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { useChannelCatalogue } from '../channels/channelCatalogue'
import type { MarketingFigures } from '../jsonColumns'
import { MarketingNotice } from '../MarketingNotice'
import { MarketingDashboard } from './MarketingDashboard'

export function MarketingDashboardMount({ openTab }: Pick<HubScreenProps, 'openTab'>) {
  const { lang } = useLanguage()
  const exists = useTablesExist(['marketing_campaigns', 'marketing_plans'])
  const [period, setPeriod] = useState({ from: '', to: '' })
  const { nameOf } = useChannelCatalogue(lang)
  const asked = { p_from: period.from || null, p_to: period.to || null }
  const { figures, failed, retry } = useFigures('marketing_figures', exists ? asked : null)
  // Those of the period before stay until the new ones come.
  const [latest, setLatest] = useState<MarketingFigures>()
  if (figures && figures !== latest) setLatest(figures)
  const shown = figures ?? latest

  if (exists === false) return <MarketingNotice testId="mkd-notenabled" />
  if (failed && !figures) return <NotLoaded id="mkd" onRetry={retry} />
  if (!shown) return <ScreenLoading />
  return (
    <MarketingDashboard
      figures={shown}
      today={todayISO()}
      go={openTab}
      onPeriod={setPeriod}
      period={period}
      nameOf={nameOf}
    />
  )
}
