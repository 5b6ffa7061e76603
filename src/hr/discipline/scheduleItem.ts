import type { ScheduleItem } from '../../foundation/backend/schema'
import { num } from '../../foundation/text/numbers'
import { PENALTY_KINDS, type PenaltyStep } from './penaltyRules'

/** A step while it is typed. */
export interface StepDraft extends Omit<PenaltyStep, 'v'> {
  v: number | string
}

export interface ItemDraft
  extends Pick<ScheduleItem, 'code' | 'category' | 'title_ar' | 'title_en' | 'plus_wage' | 'active'> {
  penalties: StepDraft[]
}

export const NEW_SCHEDULE_ITEM: ItemDraft = {
  code: '',
  category: 'custom',
  title_ar: '',
  title_en: null,
  plus_wage: null,
  active: true,
  penalties: [{ k: 'warning', v: 0 }],
}

export const MOST_STEPS = 4

const isWrong = ({ k, v }: StepDraft) => !PENALTY_KINDS.includes(k) || num(v) < 0 || (k === 'pct' && num(v) > 100)

/** What keeps an item from being saved. */
export function scheduleItemIssue({ code, title_ar, penalties }: ItemDraft): 'code' | 'title' | 'steps' | null {
  if (!code.trim()) return 'code'
  if (!title_ar.trim()) return 'title'
  return penalties.length === 0 || penalties.length > MOST_STEPS || penalties.some(isWrong) ? 'steps' : null
}

/** An item as it is stored. */
export const scheduleItemRow = (draft: ItemDraft) => ({
  code: draft.code.trim(),
  category: draft.category,
  title_ar: draft.title_ar.trim(),
  title_en: draft.title_en || null,
  penalties: draft.penalties.map(({ k, v }) => ({ k, v: num(v) })),
  plus_wage: draft.plus_wage || null,
  active: draft.active,
})
