/*
 * Describes the form of a campaign and carries its entries from input to table row.
 * `campaignFields` lists the inputs, `campaignFault` turns the first broken rule into a message,
 * and `enteredCampaign` fits the accepted values to the table, with 0 for a missing budget and a
 * whole number for the lead goal. The rules themselves come from `campaignIssues`; here they get
 * their wording. Fields and check take the same channel options, so what the form offers and what
 * it accepts agree.
 */
import type { MarketingCampaign, MarketingPlan } from '../../foundation/backend/schema'
import type { CrudField, CrudOption, FormValues } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { Bilingual } from '../../foundation/text/language'
import { type CampaignFault, campaignIssues } from './campaignRules'

/**
 * Keyed by the column's own type without its null, so that a type added to the schema doesn't
 * compile until it has both texts here. The select offers its options from this table.
 */
export const CAMPAIGN_OBJECTIVES: Record<NonNullable<MarketingCampaign['campaign_type']>, Bilingual> = {
  awareness: { ar: 'التعريف بالعلامة', en: 'Brand awareness' },
  lead_gen: { ar: 'توليد عملاء محتملين', en: 'Lead generation' },
  acquisition: { ar: 'اكتساب عملاء', en: 'Customer acquisition' },
  launch: { ar: 'إطلاق منتج', en: 'Product launch' },
  seasonal: { ar: 'عروض موسمية', en: 'Seasonal promotion' },
  retention: { ar: 'احتفاظ وإعادة تنشيط', en: 'Retention and reactivation' },
  loyalty: { ar: 'ولاء العملاء', en: 'Customer loyalty' },
  b2b_abm: { ar: 'تسويق الشركات', en: 'B2B account-based' },
  event: { ar: 'فعاليات ومعارض', en: 'Event and field' },
  ecommerce: { ar: 'المتجر الإلكتروني', en: 'E-commerce conversion' },
  partner: { ar: 'الشركاء والموزعون', en: 'Partner and distributor' },
}

/**
 * One message for each `CampaignFault`. A new rule in `campaignIssues` needs a new fault key, and
 * the compiler then asks for its text here.
 */
const FAULTS: Record<CampaignFault, Bilingual> = {
  name: { ar: 'أدخل اسم الحملة', en: 'Enter the campaign name' },
  channel: { ar: 'اختر القناة', en: 'Choose the channel' },
  budget: { ar: 'الميزانية غير صحيحة', en: 'Invalid budget' },
  dates: { ar: 'النهاية قبل البداية', en: 'End is before start' },
  goal: { ar: 'الهدف غير صحيح', en: 'Invalid goal' },
}

/**
 * An empty reference counts as none, so that no label starts with a bare dot: 'MP-7' and 'Spring'
 * give 'MP-7 · Spring', without a reference it is 'Spring'.
 */
export const planLabel = ({ ref, title }: Pick<MarketingPlan, 'ref' | 'title'>): string =>
  ref ? `${ref} · ${title}` : title

interface CampaignFormInput {
  plans: readonly MarketingPlan[]
  /**
   * A function and not a fixed list, so that the choices can depend on what the form holds at the
   * moment.
   */
  channels: (values: FormValues, field: string) => CrudOption[]
  /** Who works: new campaigns are theirs. */
  user: string
}

/** The fields of a campaign, which can be filled in until its budget is reviewed. */
export const campaignFields = ({ plans, channels, user }: CampaignFormInput) =>
  [
    { key: 'name', label: { ar: 'اسم الحملة', en: 'Campaign name' }, required: true },
    { key: 'name_en', label: { ar: 'الاسم بالإنجليزية', en: 'English name' } },
    {
      key: 'campaign_type',
      label: { ar: 'نوع الحملة', en: 'Campaign type' },
      type: 'select',
      options: optionsOf(CAMPAIGN_OBJECTIVES),
    },
    {
      key: 'plan_id',
      label: { ar: 'الخطة التسويقية', en: 'Marketing plan' },
      type: 'select',
      // Closed plans can't be chosen anew, but the one that the campaign already has stays in the
      // list. Without that exception a campaign of a closed plan would have a value that matches
      // no option.
      options: ({ plan_id }) =>
        plans
          .filter(({ id, status }) => status !== 'closed' || id === plan_id)
          .map(plan => ({ v: plan.id, l: planLabel(plan) })),
    },
    {
      key: 'channel',
      label: { ar: 'القناة الرئيسية', en: 'Main channel' },
      type: 'select',
      options: values => channels(values, 'channel'),
      required: true,
      default: 'social',
    },
    { key: 'budget', label: { ar: 'الميزانية المطلوبة', en: 'Requested budget' }, type: 'number' },
    { key: 'start_date', label: { ar: 'البداية', en: 'Start' }, type: 'date' },
    { key: 'end_date', label: { ar: 'النهاية', en: 'End' }, type: 'date' },
    { key: 'goal_leads', label: { ar: 'هدف العملاء المحتملين', en: 'Lead goal' }, type: 'number' },
    { key: 'target_audience', label: { ar: 'الجمهور المستهدف', en: 'Target audience' } },
    { key: 'owner_name', label: { ar: 'المسؤول', en: 'Owner' }, type: 'person', default: user },
    { key: 'team', label: { ar: 'الفريق', en: 'Team' } },
    { key: 'objective', label: { ar: 'الهدف', en: 'Objective' }, type: 'textarea' },
    { key: 'utm_source', label: { ar: 'مصدر التتبع (UTM)', en: 'Tracking source (UTM)' } },
    { key: 'utm_medium', label: { ar: 'وسيط التتبع (UTM)', en: 'Tracking medium (UTM)' } },
    { key: 'utm_campaign', label: { ar: 'اسم حملة التتبع (UTM)', en: 'Tracking campaign name (UTM)' } },
  ] satisfies CrudField<MarketingCampaign>[]

/**
 * Gives one message at a time, or null when the entries are fine. The order is that of
 * `campaignIssues`: with an end before the start and a goal of -5, the dates are reported first,
 * and the goal once they are corrected.
 */
export function campaignFault(values: FormValues, channels: CampaignFormInput['channels']): Bilingual | null {
  // Option values are made strings because the rule compares them with the entered channel as
  // text. With no options at all, each entry counts as a channel fault.
  const [fault] = campaignIssues(
    values,
    channels(values, 'channel').map(({ v }) => String(v)),
  )
  return fault ? FAULTS[fault] : null
}

/** The entries as the table takes them: a campaign aims at whole leads. */
export const enteredCampaign = <Entry extends Pick<MarketingCampaign, 'budget' | 'goal_leads'>>(entry: Entry) => ({
  ...entry,
  budget: entry.budget ?? 0,
  goal_leads: entry.goal_leads === null ? null : Math.round(entry.goal_leads),
})
