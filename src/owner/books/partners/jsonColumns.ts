import type { PlatformProfitPeriod } from '../../../foundation/backend/schema'

/** What a partner gets of a period's profit. */
export interface ProfitSplitRow {
  partner_id: string
  name: string
  share_percent: number
  amount: number
}

/** What a period comes to. */
export type PeriodFigures = Omit<PlatformProfitPeriod, 'id' | 'created_at' | 'label' | 'status'>

declare module '../../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'platform_profit_periods.split': ProfitSplitRow[]
    platform_profit_preview: PeriodFigures
    /** By the id of the period. */
    platform_changed_periods: Record<string, number>
  }
}
