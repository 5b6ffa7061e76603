/*
 * Lists planned marketing content and lets users add, edit and delete it. Rows of the tenant table
 * are joined in memory with campaign and channel names, then handed to CrudListScreen together
 * with form fields, columns and a check of the input. The list screen calls back with a record to
 * save or a row to delete, and both callbacks write through the functions of the table hook. On
 * its way to the table a saved record also gets its published_at, which no field of the form sets.
 */
import { CalendarClock, FileClock, FileText } from 'lucide-react'
import { useMemo } from 'react'
import type { MarketingContentItem } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField, CrudOption, FormValues } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { useChannelCatalogue } from '../channels/channelCatalogue'
import { SQL_MARKETING, useCampaignNames } from '../marketingTables'
import { CONTENT_STATUSES, contentFault, publishedAt } from './records'

interface ContentCalendarPanelProps {
  /**
   * Compared as text with publish_date, so it has to be written in the same year-first form.
   */
  today: string
  /**
   * Offered as the owner of a new item, and stored as created_by when the item is inserted.
   */
  user: string
}

/**
 * A stored row with the two names that the list shows. channel_key stays beside the channel name
 * because the form edits the key, not the name.
 */
interface ListedItem extends MarketingContentItem {
  campaign: string
  channel: string
}

/** What is to be published, where and when. Somebody publishes it by hand, and keeps the link. */
export function ContentCalendarPanel({ today, user }: ContentCalendarPanelProps) {
  const { lang } = useLanguage()
  // What is left of the hook's result stays together in source: listState takes the state of the
  // list from it, and the callbacks below use its updateRow, insertRow and deleteRow.
  const { exists, rows, ...source } = useOptionalTenantTable('marketing_content_items')
  const { nameOf: campaignName, field: campaignField } = useCampaignNames({ goingOn: true })
  const { nameOf: channelName, options } = useChannelCatalogue(lang)
  // The list searches in campaign, which exists only on these joined rows; searching the stored
  // rows would find no campaign by its name.
  const listed = useMemo(
    () =>
      rows.map(
        (row): ListedItem => ({
          ...row,
          campaign: campaignName(row.campaign_id),
          channel: channelName(row.channel_key),
        }),
      ),
    [rows, campaignName, channelName],
  )
  const columns = useMemo(() => contentColumns(lang), [lang])
  // options is a new function whenever the channel rows or the language change. Without it as a
  // dependency the select would go on offering the old channels.
  const fields = useMemo(() => contentFields(campaignField, options, user), [campaignField, options, user])

  // Draft, review, approved and scheduled items can all be late; published and archived ones
  // cannot. The comparison is strict, so an item planned for today becomes late only tomorrow, and
  // one without a date never does. Comparing text works because year-first dates sort in the order
  // of time.
  const isLate = ({ publish_date, status }: MarketingContentItem) =>
    publish_date !== null && publish_date < today && status !== 'published' && status !== 'archived'
  // Both counts use the rows as the hook gives them, so a search or filter in the list does not
  // change the tiles.
  const inReview = rows.filter(({ status }) => status === 'review').length
  const late = rows.filter(isLate).length
  return (
    <CrudListScreen<ListedItem, (typeof fields)[number]>
      id="content"
      title={{ ar: 'تقويم المحتوى', en: 'Content calendar' }}
      subtitle={{
        ar: 'خطّط المحتوى بالتاريخ والقناة والحملة بنصوص عربية وإنجليزية ومراجعة. «منشور» يُسجَّل يدويًا؛ النظام لا ينشر على المنصات الخارجية ولا يتحقق من النشر.',
        en: 'Plan content by date, channel and campaign with Arabic and English copy and a review step. “Published” is recorded by hand; the app does not publish to external platforms or prove a post is live.',
      }}
      newLabel={{ ar: 'محتوى جديد', en: 'New content' }}
      notEnabled={exists === false}
      sqlFile={SQL_MARKETING}
      {...listState(source)}
      kpis={[
        {
          id: 'all',
          icon: FileText,
          label: pickLang({ ar: 'العناصر', en: 'Items' }, lang),
          value: formatInt(rows.length),
        },
        {
          id: 'review',
          icon: FileClock,
          label: pickLang(CONTENT_STATUSES.review, lang),
          value: formatInt(inReview),
        },
        {
          id: 'late',
          icon: CalendarClock,
          value: formatInt(late),
          warn: late > 0,
          label: pickLang({ ar: 'تجاوزت تاريخ النشر', en: 'Past publish date' }, lang),
        },
      ]}
      fields={fields}
      validate={contentFault}
      rows={listed}
      columns={columns}
      searchKeys={['title', 'campaign', 'owner_name']}
      statusKey="status"
      statusOptions={optionsOf(CONTENT_STATUSES)}
      exportName="marketing-content"
      emptyText={{ ar: 'لا يوجد محتوى بعد.', en: 'No content yet.' }}
      rowActions={[EDIT_ACTION]}
      onSave={(record, item) => {
        // The time follows from the status at each save. The first save as published stamps the
        // current time, later edits keep that stamp through item, and a move back to review sets
        // null, so publishing again gets a new time.
        const entered = { ...record, published_at: publishedAt(record.status, item, new Date()) }
        // Without an item the record is new. created_by is added to inserts alone, so an edit by
        // somebody else leaves the creator as stored.
        return item ? source.updateRow(item.id, entered) : source.insertRow({ ...entered, created_by: user })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

/**
 * satisfies checks the entries against CrudField but keeps their exact literal types, which the
 * panel passes on as (typeof fields)[number]. Annotating the array as CrudField<ListedItem>[]
 * would lose them.
 */
const contentFields = (
  campaign: ReturnType<typeof useCampaignNames>['field'],
  channels: (values: FormValues, field: string) => CrudOption[],
  user: string,
) =>
  [
    { key: 'title', label: { ar: 'العنوان', en: 'Title' }, required: true },
    campaign,
    {
      key: 'channel_key',
      label: { ar: 'القناة', en: 'Channel' },
      type: 'select',
      // Takes the current values of the form, since the choices depend on the record. With sms
      // active and print switched off, a new item is offered sms only, while an item already on
      // print is offered both.
      options: values => channels(values, 'channel_key'),
    },
    { key: 'publish_date', label: { ar: 'تاريخ النشر', en: 'Publish date' }, type: 'date' },
    {
      key: 'status',
      label: { ar: 'الحالة', en: 'Status' },
      type: 'select',
      options: optionsOf(CONTENT_STATUSES),
      required: true,
      default: 'draft',
    },
    { key: 'owner_name', label: { ar: 'المسؤول', en: 'Owner' }, type: 'person', default: user },
    { key: 'target_audience', label: { ar: 'الجمهور', en: 'Audience' } },
    { key: 'publish_url', label: { ar: 'رابط المنشور (بعد النشر)', en: 'Post link (after publishing)' } },
    { key: 'brief', label: { ar: 'الموجز', en: 'Brief' }, type: 'textarea' },
    { key: 'copy_ar', label: { ar: 'النص العربي', en: 'Arabic copy' }, type: 'textarea' },
    { key: 'copy_en', label: { ar: 'النص الإنجليزي', en: 'English copy' }, type: 'textarea' },
    { key: 'reviewer_note', label: { ar: 'ملاحظة المراجع', en: 'Reviewer note' }, type: 'textarea' },
  ] satisfies CrudField<ListedItem>[]

/**
 * Campaign and channel are read from the joined names, not from the stored ids.
 */
const contentColumns = (lang: Lang): ReportColumn<ListedItem>[] => [
  { key: 'publish_date', label: { ar: 'التاريخ', en: 'Date' }, ltr: true, text: row => row.publish_date ?? '—' },
  { key: 'title', label: { ar: 'العنوان', en: 'Title' }, strong: true },
  { key: 'campaign', label: { ar: 'الحملة', en: 'Campaign' } },
  { key: 'channel', label: { ar: 'القناة', en: 'Channel' } },
  statusColumn(CONTENT_STATUSES, lang),
]
