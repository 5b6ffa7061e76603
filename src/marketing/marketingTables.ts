import { useMemo } from 'react'
import type { MarketingCampaign } from '../foundation/backend/schema'
import { useKeptTable } from '../foundation/backend/sharedTables'
import { createTableSource } from '../foundation/backend/tableSource'
import { tenantContext } from '../foundation/backend/tenantContext'
import { useTablesExist } from '../foundation/backend/useOptionalTenantTable'
import { findAmong } from '../foundation/forms/FindInput'
import type { CrudField } from '../foundation/lists/crud/crudSpec'
import { perList } from '../foundation/perList'
import { namesApart } from '../foundation/records/namesakes'
import { useStore } from '../foundation/store'
import { isOver } from './campaigns/campaignStatuses'

/** The migration that brings what marketing keeps beside its campaigns. */
export const SQL_MARKETING = '20261030600000_marketing_foundation.sql'

/** Migrations that follow each other, by a table that each brings. */
const MARKETING_FILES = {
  marketing_campaigns: '20261015500000_marketing_campaigns.sql',
  marketing_plans: SQL_MARKETING,
  marketing_spend_requests: '20261030600100_marketing_spend_requests.sql',
}

/** What money for campaigns needs. */
export const SPENDING_TABLES = Object.keys(MARKETING_FILES)

/** The first of these migrations that the database lacks. */
export const useMissingFile = (): string =>
  useStore(
    tenantContext,
    ({ opt }) => Object.entries(MARKETING_FILES).find(([table]) => opt[table] === false)?.[1] ?? SQL_MARKETING,
  )

// Most tabs name campaigns, and the hub draws its screens anew for each record that it opens.
const campaignTable = createTableSource('marketing_campaigns', { requirePhase: 't:marketing_campaigns' })

/** The company's campaigns, the newest first. Not every installation has them. */
export const useCampaigns = () => ({
  exists: useTablesExist(['marketing_campaigns', 'marketing_plans']),
  ...useKeptTable(campaignTable),
})

/** What campaigns are called, by their ids. */
export const campaignNames = perList<Pick<MarketingCampaign, 'id' | 'name' | 'ref'>, Map<string, string>>(campaigns =>
  namesApart(campaigns.map(({ id, name, ref }) => ({ id, name, mark: ref }))),
)

interface OfCampaign {
  campaign_id: string | null
}

/** How records name the campaign that they are for: its name, and the field that chooses one, for plans one that goes on. */
export function useCampaignNames({ goingOn = false } = {}) {
  const { rows } = useCampaigns()
  return useMemo(() => {
    const names = campaignNames(rows)
    const offered = rows.filter(({ status }) => !goingOn || !isOver(status))
    return {
      nameOf: (id: string | null) => (id && names.get(id)) || '—',
      field: {
        key: 'campaign_id',
        label: { ar: 'الحملة', en: 'Campaign' },
        find: findAmong(offered.map(({ id, name }) => ({ value: id, label: names.get(id) ?? name }))),
        nameOf: (id: string) => names.get(id),
      } satisfies CrudField<OfCampaign>,
    }
  }, [rows, goingOn])
}
