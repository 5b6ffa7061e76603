import type { Deal } from '../../foundation/backend/schema'

type DealStage = Deal['stage']

/** In the order in which a deal goes through them. The last holds those that were lost too. */
export const DEAL_STAGES: readonly DealStage[] = ['new', 'contacted', 'proposal', 'negotiation', 'won']

export const nextDealStage = (stage: DealStage): DealStage | null => DEAL_STAGES[DEAL_STAGES.indexOf(stage) + 1] ?? null

/** What a deal that comes to a stage is beside it. */
export const wonDealPatch = (stage: DealStage): Partial<Deal> => (stage === 'won' ? { outcome: 'won' } : {})
