/*
 * Lets a company keep its own list of marketing channels. The rows and the actions that write them
 * come from the channel catalogue's table, and one form serves both new and existing channels. As
 * long as the company has no rows, a banner offers to copy the standard channels, which campaigns
 * use until then. A channel's key is checked when it is created and stays fixed afterwards.
 */
import { useMemo } from 'react'
import type { MarketingChannel } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { Notice } from '../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Bilingual, type Lang, useLanguage } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { SQL_MARKETING } from '../marketingTables'
import { useChannelCatalogue } from './channelCatalogue'
import { MARKETING_CHANNELS } from './channels'

/**
 * Labels for the select and for the list's column. The record is keyed by the schema's type, so a
 * new kind needs its texts here before it compiles.
 */
const KINDS: Record<MarketingChannel['kind'], Bilingual> = {
  digital: { ar: 'رقمي', en: 'Digital' },
  offline: { ar: 'تقليدي', en: 'Offline' },
  events: { ar: 'فعاليات', en: 'Events' },
  partner: { ar: 'شركاء', en: 'Partner' },
  commerce: { ar: 'تجارة إلكترونية', en: 'Commerce' },
}

const ACTIVE: Bilingual = { ar: 'نشطة', en: 'Active' }
const INACTIVE: Bilingual = { ar: 'غير نشطة', en: 'Inactive' }

/**
 * Stands outside the component because nothing in it depends on the user or the language: each
 * label carries both texts. The key can be entered once and is read-only when a channel is edited.
 */
const FIELDS = [
  { key: 'key', label: { ar: 'المفتاح', en: 'Key' }, required: true, readOnlyOnEdit: true },
  { key: 'name_ar', label: { ar: 'الاسم بالعربية', en: 'Arabic name' }, required: true },
  { key: 'name_en', label: { ar: 'الاسم بالإنجليزية', en: 'English name' }, required: true },
  {
    key: 'kind',
    label: { ar: 'النوع', en: 'Kind' },
    type: 'select',
    options: optionsOf(KINDS),
    required: true,
    default: 'digital',
  },
  { key: 'sort_no', label: { ar: 'الترتيب', en: 'Order' }, type: 'number', default: 100 },
  { key: 'active', label: ACTIVE, type: 'yes_no', default: true },
] satisfies CrudField<MarketingChannel>[]

/** The channels of the company's own. Its campaigns keep those that they have, also once one is switched off. */
export function MarketingChannelsPanel({ user }: { user: string }) {
  const { lang } = useLanguage()
  const { exists, table } = useChannelCatalogue(lang)
  // `source` keeps what is left of the table besides its rows: the loading and connection state
  // for the list, and the insert and update used below.
  const { rows, ...source } = table
  const columns = useMemo(() => channelColumns(lang), [lang])

  // Runs from the banner's button, which is offered just while the list is empty, so that the
  // standard channels don't land beside rows that already exist. Each insert waits for the one
  // before it, which creates the rows in the order of the standard list.
  async function copy() {
    for (const [at, channel] of MARKETING_CHANNELS.entries()) {
      // Numbers the copies 10, 20, 30 and so on, so that a company's own channel can be placed
      // between two of them, say at 15, without renumbering the rest. The number comes after the
      // spread and therefore wins over one that the standard channel might carry.
      await source.insertRow({ ...channel, sort_no: 10 * (at + 1), created_by: user })
    }
  }

  // The banner needs a finished, connected read before it trusts an empty list; otherwise it would
  // also offer the copy while rows are still on their way. The key's pattern is checked just for a
  // new channel, as an existing one can't change its key. 'trade_fair' passes, 'TradeFair' fails
  // for its capitals and 'x' for its length.
  return (
    <CrudListScreen
      id="channels"
      title={{ ar: 'قنوات التسويق', en: 'Marketing channels' }}
      subtitle={{
        ar: 'القنوات من إعدادك. أوقف القناة بدل حذفها متى استخدمتها الحملات. المفتاح أحرف إنجليزية صغيرة وأرقام وشرطة سفلية، ولا يتغير بعد الحفظ.',
        en: 'Channels are yours to configure. Deactivate a channel instead of deleting it once campaigns use it. The key is letters, digits and underscore and cannot change after saving.',
      }}
      newLabel={{ ar: 'قناة جديدة', en: 'New channel' }}
      notEnabled={exists === false}
      sqlFile={SQL_MARKETING}
      {...listState(source)}
      banner={
        exists &&
        !source.loading &&
        source.connected &&
        rows.length === 0 && (
          <Notice
            tone="info"
            testId="channels-seed"
            action={
              <StepButton testId="channels-seed-go" onStep={copy} look={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}>
                {pickLang({ ar: 'نسخ القنوات القياسية', en: 'Copy standard channels' }, lang)}
              </StepButton>
            }
          >
            {pickLang(
              {
                ar: 'تستخدم الحملات القنوات القياسية حاليًا. انسخها لتعديلها أو لإضافة قنواتك.',
                en: 'Campaigns currently use the standard channels. Copy them to edit or add your own.',
              },
              lang,
            )}
          </Notice>
        )
      }
      fields={FIELDS}
      validate={({ key }, row) =>
        row || /^[a-z0-9_]{2,40}$/.test(textOf(key).trim())
          ? null
          : {
              ar: 'المفتاح: أحرف إنجليزية صغيرة وأرقام وشرطة سفلية (2-40)',
              en: 'Key: lowercase letters, digits and underscore (2-40)',
            }
      }
      rows={rows}
      columns={columns}
      searchKeys={['key', 'name_ar', 'name_en']}
      exportName="marketing-channels"
      rowActions={[EDIT_ACTION]}
      onSave={(record, channel) => {
        // An order that was cleared falls back to 100, the same as the field's default. An entered
        // 0 is falsy and becomes 100 as well, so the lowest positive whole number is 1.
        const entered = { ...record, sort_no: record.sort_no || 100 }
        // The list passes the channel when one is edited. An update leaves the creator out of what
        // it writes; a new row records the current user.
        return channel ? source.updateRow(channel.id, entered) : source.insertRow({ ...entered, created_by: user })
      }}
    />
  )
}

/**
 * The key of the first column switches with the language, so that the column reads the name field
 * of that language. This is why the panel builds the columns again when the language changes.
 */
const channelColumns = (lang: Lang): ReportColumn<MarketingChannel>[] => [
  { key: lang === 'en' ? 'name_en' : 'name_ar', label: { ar: 'الاسم', en: 'Name' }, strong: true },
  { key: 'key', label: { ar: 'المفتاح', en: 'Key' }, ltr: true },
  { key: 'kind', label: { ar: 'النوع', en: 'Kind' }, text: ({ kind }) => pickLang(KINDS[kind], lang) },
  {
    key: 'active',
    label: { ar: 'الحالة', en: 'Status' },
    // The status as a plain word, chosen by the same test as the badge below. Both must change
    // together, or the text and the badge would say different things.
    text: ({ active }) => pickLang(active ? ACTIVE : INACTIVE, lang),
    render: ({ active }) => <Badge tone={active ? 'good' : 'none'} text={pickLang(active ? ACTIVE : INACTIVE, lang)} />,
  },
]
