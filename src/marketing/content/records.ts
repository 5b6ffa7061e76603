/*
 * Holds the vocabulary and the rules of content items, creative assets and creative requests,
 * apart from any screen. The tables map stored keys to labels in two languages, for selects,
 * badges and tiles. The checks read raw form values and return a message in both languages, or
 * null when nothing is wrong. The remaining functions are pure: the current time and translated
 * labels are passed in, so equal arguments give equal results.
 */
import type { MarketingAsset, MarketingContentItem, MarketingCreativeRequest } from '../../foundation/backend/schema'
import { type RankedItem, sumByKey } from '../../foundation/charts/series'
import type { FormValues } from '../../foundation/lists/crud/crudSpec'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Bilingual } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'

/**
 * Two keys carry rules beyond their label: published requires a link and sets the time of
 * publishing, and both published and archived keep an item from being late.
 */
export const CONTENT_STATUSES: StatusTable<MarketingContentItem['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'none' },
  review: { ar: 'قيد المراجعة', en: 'In review', tone: 'warn' },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'good' },
  scheduled: { ar: 'مجدول', en: 'Scheduled', tone: 'info' },
  published: { ar: 'منشور', en: 'Published', tone: 'done' },
  archived: { ar: 'مؤرشف', en: 'Archived', tone: 'off' },
}

export const ASSET_STATUSES: StatusTable<MarketingAsset['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'none' },
  review: { ar: 'قيد المراجعة', en: 'In review', tone: 'warn' },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'good' },
  obsolete: { ar: 'منتهي', en: 'Obsolete', tone: 'off' },
}

/**
 * Typed as a Record over the stored union, so a type added to the schema without a label here
 * fails to compile.
 */
export const ASSET_TYPES: Record<MarketingAsset['asset_type'], Bilingual> = {
  image: { ar: 'صورة', en: 'Image' },
  video: { ar: 'فيديو', en: 'Video' },
  document: { ar: 'مستند', en: 'Document' },
  presentation: { ar: 'عرض', en: 'Presentation' },
  banner: { ar: 'بانر', en: 'Banner' },
  logo: { ar: 'شعار', en: 'Logo' },
  other: { ar: 'أخرى', en: 'Other' },
}

export const CREATIVE_STATUSES: StatusTable<MarketingCreativeRequest['status']> = {
  new: { ar: 'جديد', en: 'New', tone: 'none' },
  in_progress: { ar: 'قيد التنفيذ', en: 'In progress', tone: 'info' },
  review: { ar: 'مراجعة', en: 'In review', tone: 'warn' },
  done: { ar: 'منجز', en: 'Done', tone: 'good' },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk' },
}

export const CREATIVE_KINDS: Record<MarketingCreativeRequest['kind'], Bilingual> = {
  graphic: { ar: 'تصميم', en: 'Graphic' },
  video: { ar: 'فيديو', en: 'Video' },
  copywriting: { ar: 'كتابة محتوى', en: 'Copywriting' },
  photography: { ar: 'تصوير', en: 'Photography' },
  other: { ar: 'أخرى', en: 'Other' },
}

export const CREATIVE_PRIORITIES: Record<MarketingCreativeRequest['priority'], Bilingual> = {
  low: { ar: 'منخفضة', en: 'Low' },
  normal: { ar: 'عادية', en: 'Normal' },
  high: { ar: 'عالية', en: 'High' },
}

const isLink = (text: string) => /^https?:\/\//i.test(text)
const NO_LINK: Bilingual = {
  ar: 'الرابط يجب أن يبدأ بـ http أو https',
  en: 'The link must start with http or https',
}

/** What somebody published has a link by which others find it. */
export function contentFault({ publish_url, status }: FormValues): Bilingual | null {
  // A link that is given must be well formed in any status, even in a draft. Only after that does
  // the status decide whether a missing link is a fault.
  const link = textOf(publish_url).trim()
  if (link && !isLink(link)) return NO_LINK
  return status === 'published' && !link
    ? { ar: 'أدخل رابط المنشور لتحديده كمنشور', en: 'Enter the post link to mark it published' }
    : null
}

export function assetFault({ url, version }: FormValues): Bilingual | null {
  const link = textOf(url).trim()
  if (link && !isLink(link)) return NO_LINK
  // An empty version counts as 0 and is refused, as is 0.9. Text that is no number gives NaN,
  // which fails the comparison too. 1.4 passes here and is rounded to 1 by the save in
  // CreativeAssetsPanel.
  return Number(textOf(version) || 0) >= 1 ? null : { ar: 'النسخة 1 أو أكثر', en: 'Version must be 1 or more' }
}

/** When an item was published, once somebody says that it was; kept as long as it stays so. */
export const publishedAt = (
  status: MarketingContentItem['status'],
  before: Pick<MarketingContentItem, 'published_at'> | undefined,
  now: Date,
): string | null => (status === 'published' ? (before?.published_at ?? now.toISOString()) : null)

/**
 * The one definition of open: new, in progress and in review. A status added later counts as open
 * unless it is excluded here.
 */
export const isOpenRequest = ({ status }: Pick<MarketingCreativeRequest, 'status'>): boolean =>
  status !== 'done' && status !== 'rejected'

/** How many open requests each person has, the busiest first. */
export const openWorkload = (
  requests: readonly Pick<MarketingCreativeRequest, 'status' | 'assignee'>[],
  unassigned: string,
): RankedItem[] =>
  sumByKey(
    requests.filter(isOpenRequest),
    ({ assignee }) => assignee?.trim() || unassigned,
    () => 1,
  )
