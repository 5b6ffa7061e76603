/*
 * Defines the life of a campaign as a table of statuses, each with its labels, its tone and the
 * statuses that may follow. `campaignMoveRefusal` checks a move against the `next` lists before
 * its own conditions, so a step that is missing here is refused whatever the campaign holds. Up to
 * `scheduled` a campaign can also go one step back; from `active` on it can pause and resume, but
 * not return to planning. `completed` leads on to `evaluation` and can no longer be cancelled. The
 * database refuses moves by the same rules, so a change to `next` has to be made there too.
 */
import type { MarketingCampaign } from '../../foundation/backend/schema'
import { CANCELLED_F } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Bilingual } from '../../foundation/text/language'

/**
 * Taken from the schema's row type. The two records below are keyed by it, so that a new status
 * doesn't compile until it has an entry in both.
 */
export type CampaignStatus = MarketingCampaign['status']

/** The way of a campaign, from the draft to the archive. */
export const CAMPAIGN_STATUSES: StatusTable<CampaignStatus> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'none', next: ['planning', 'cancelled'] },
  planning: { ar: 'تخطيط', en: 'Planning', tone: 'info', next: ['draft', 'budget_review', 'cancelled'] },
  budget_review: {
    ar: 'مراجعة الميزانية',
    en: 'Budget review',
    tone: 'warn',
    next: ['planning', 'approval', 'cancelled'],
  },
  approval: {
    ar: 'بانتظار الاعتماد',
    en: 'Awaiting approval',
    tone: 'warn',
    next: ['budget_review', 'scheduled', 'cancelled'],
  },
  scheduled: { ar: 'مجدولة', en: 'Scheduled', tone: 'info', next: ['approval', 'active', 'cancelled'] },
  active: { ar: 'نشطة', en: 'Active', tone: 'good', next: ['paused', 'completed', 'cancelled'] },
  paused: { ar: 'متوقفة', en: 'Paused', tone: 'warn', next: ['active', 'completed', 'cancelled'] },
  completed: { ar: 'منتهية', en: 'Completed', tone: 'done', next: ['evaluation'] },
  cancelled: { ...CANCELLED_F, next: ['archived'] },
  evaluation: { ar: 'تقييم', en: 'Evaluation', tone: 'info', next: ['archived'] },
  archived: { ar: 'مؤرشفة', en: 'Archived', tone: 'off', next: [] },
}

/** What is done to move a campaign into a status. */
export const CAMPAIGN_STEPS: Record<CampaignStatus, Bilingual> = {
  draft: { ar: 'إرجاع إلى مسودة', en: 'Back to draft' },
  planning: { ar: 'بدء التخطيط', en: 'Start planning' },
  budget_review: { ar: 'إرسال لمراجعة الميزانية', en: 'Send to budget review' },
  approval: { ar: 'طلب الاعتماد', en: 'Request approval' },
  scheduled: { ar: 'اعتماد وجدولة', en: 'Approve and schedule' },
  active: { ar: 'بدء الحملة', en: 'Start campaign' },
  paused: { ar: 'إيقاف مؤقت', en: 'Pause' },
  completed: { ar: 'إنهاء الحملة', en: 'Complete' },
  cancelled: { ar: 'إلغاء الحملة', en: 'Cancel campaign' },
  evaluation: { ar: 'بدء التقييم', en: 'Start evaluation' },
  archived: { ar: 'أرشفة', en: 'Archive' },
}

/** Whether the fields of its form can still change. */
export const isFilledIn = ({ status }: Pick<MarketingCampaign, 'status'>): boolean =>
  status === 'draft' || status === 'planning'

/** Whether nothing more comes of it. */
export const isOver = (status: CampaignStatus): boolean => status === 'cancelled' || status === 'archived'
