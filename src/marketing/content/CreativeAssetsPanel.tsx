/*
 * Keeps a register of creative materials, each with a link, a version, an approval status and a
 * licence date. Stored rows get the name of their campaign and go to CrudListScreen along with
 * fields, columns and assetFault, while saves and deletes come back through callbacks that write
 * to the tenant table. The licence date is judged against the given day in two places, for the
 * warning tile and for the colour of the column, and both must use the same span of days to agree.
 */
import { BadgeCheck, CalendarClock, Images } from 'lucide-react'
import { useMemo } from 'react'
import type { MarketingAsset } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { statusColumn } from '../../foundation/records/statuses'
import { validityOf } from '../../foundation/records/validity'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, num } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { SQL_MARKETING, useCampaignNames } from '../marketingTables'
import { ASSET_STATUSES, ASSET_TYPES, assetFault } from './records'

interface CreativeAssetsPanelProps {
  /**
   * The day against which licences are judged; it reaches the columns as well as the tile.
   */
  today: string
  /**
   * Default owner in the form, and created_by of a newly inserted asset.
   */
  user: string
}

/**
 * campaign holds the name that belongs to campaign_id, for the campaign column.
 */
interface ListedAsset extends MarketingAsset {
  campaign: string
}

/**
 * Shared by the tile and the licence column. If the two used different spans, the tile could count
 * an asset whose date has no colour in the list.
 */
const SOON_DAYS = 30

/** Where creative materials lie, which version is the latest, and until when each may be used. */
export function CreativeAssetsPanel({ today, user }: CreativeAssetsPanelProps) {
  const { lang } = useLanguage()
  const { exists, rows, ...source } = useOptionalTenantTable('marketing_assets')
  const { nameOf, field } = useCampaignNames()
  // Memoized on rows and nameOf, so typing or other renders do not build new row objects as long
  // as both stay the same.
  const listed = useMemo(
    () => rows.map((row): ListedAsset => ({ ...row, campaign: nameOf(row.campaign_id) })),
    [rows, nameOf],
  )
  // today is a dependency because the licence column captures it; without it the colours would
  // stay those of an earlier day.
  const columns = useMemo(() => assetColumns(lang, today), [lang, today])
  const fields = useMemo(() => assetFields(field, user), [field, user])
  // Counts licences that are expiring and those that have expired, as both differ from valid. The
  // tile turns into a warning from the first one.
  const ending = rows.filter(({ license_expiry }) => validityOf(license_expiry, today, SOON_DAYS) !== 'valid').length

  return (
    <CrudListScreen<ListedAsset, (typeof fields)[number]>
      id="assets"
      title={{ ar: 'مكتبة المواد الإبداعية', en: 'Creative asset library' }}
      subtitle={{
        ar: 'سجل للمواد الإبداعية: الروابط والنسخ وحالة الاعتماد وانتهاء الترخيص. تبقى الملفات حيث هي (رابط مشاركة)، ولا يُرفع شيء هنا.',
        en: 'A register of creative materials: links, versions, approval status and licence expiry. The files stay where they are stored (share link); nothing is uploaded here.',
      }}
      newLabel={{ ar: 'مادة جديدة', en: 'New asset' }}
      notEnabled={exists === false}
      sqlFile={SQL_MARKETING}
      {...listState(source)}
      kpis={[
        {
          id: 'all',
          icon: Images,
          label: pickLang({ ar: 'المواد', en: 'Assets' }, lang),
          value: formatInt(rows.length),
        },
        {
          id: 'approved',
          icon: BadgeCheck,
          label: pickLang(ASSET_STATUSES.approved, lang),
          value: formatInt(rows.filter(({ status }) => status === 'approved').length),
        },
        {
          id: 'license',
          icon: CalendarClock,
          value: formatInt(ending),
          warn: ending > 0,
          label: pickLang({ ar: 'ترخيص ينتهي أو انتهى', en: 'Licence expiring or expired' }, lang),
        },
      ]}
      fields={fields}
      validate={assetFault}
      rows={listed}
      columns={columns}
      searchKeys={['name', 'tags', 'owner_name']}
      statusKey="status"
      statusOptions={optionsOf(ASSET_STATUSES)}
      exportName="marketing-assets"
      emptyText={{ ar: 'لا توجد مواد بعد.', en: 'No assets yet.' }}
      rowActions={[EDIT_ACTION]}
      onSave={(record, asset) => {
        // Versions are stored as whole numbers: 2.4 becomes 2 and 2.5 becomes 3. A result of 0 or
        // NaN falls back to 1, which keeps to the lower limit that assetFault sets for the form.
        const entered = { ...record, version: Math.round(num(record.version)) || 1 }
        // The presence of asset decides between update and insert; only an insert records who
        // created the row.
        return asset ? source.updateRow(asset.id, entered) : source.insertRow({ ...entered, created_by: user })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

/**
 * The campaign field is made by useCampaignNames and placed among the others as it is. A new asset
 * starts as an image, version 1, in draft, owned by the current user.
 */
const assetFields = (campaign: ReturnType<typeof useCampaignNames>['field'], user: string) =>
  [
    { key: 'name', label: { ar: 'الاسم', en: 'Name' }, required: true },
    {
      key: 'asset_type',
      label: { ar: 'النوع', en: 'Type' },
      type: 'select',
      options: optionsOf(ASSET_TYPES),
      required: true,
      default: 'image',
    },
    campaign,
    { key: 'url', label: { ar: 'رابط الملف (http/https)', en: 'File link (http/https)' } },
    { key: 'version', label: { ar: 'النسخة', en: 'Version' }, type: 'number', default: 1 },
    {
      key: 'status',
      label: { ar: 'الحالة', en: 'Status' },
      type: 'select',
      options: optionsOf(ASSET_STATUSES),
      required: true,
      default: 'draft',
    },
    { key: 'license_expiry', label: { ar: 'انتهاء الترخيص (إن وجد)', en: 'Licence expiry (if any)' }, type: 'date' },
    { key: 'owner_name', label: { ar: 'المسؤول', en: 'Owner' }, type: 'person', default: user },
    { key: 'tags', label: { ar: 'وسوم (تفصلها فاصلة)', en: 'Tags (comma separated)' } },
    { key: 'notes', label: { ar: 'ملاحظات والاستخدام المسموح', en: 'Notes and permitted use' }, type: 'textarea' },
  ] satisfies CrudField<ListedAsset>[]

/**
 * Keyed by the results of validityOf. A valid licence adds no class, so its date keeps the
 * ordinary colour of the table.
 */
const LICENSE_LOOKS = { valid: '', expiring: 'text-amber-800', expired: 'text-rose-700' }

const assetColumns = (lang: Lang, today: string): ReportColumn<ListedAsset>[] => [
  {
    key: 'name',
    label: { ar: 'المادة', en: 'Asset' },
    strong: true,
    // Uses the same condition as render below: an asset with an empty url or none is drawn as
    // plain text.
    isLink: ({ url }) => Boolean(url),
    // The cell as one line of text, saying what render draws on two. An image called Menu in
    // version 3 reads "Menu — Image v3" in English.
    text: ({ name, asset_type, version }) => `${name} — ${pickLang(ASSET_TYPES[asset_type], lang)} v${version}`,
    // The click on the link is stopped here so that handlers of enclosing elements, such as one on
    // the row, do not run as well. The link opens in a new tab, which gets neither a reference to
    // this window nor the referrer.
    render: ({ name, url, asset_type, version }) => (
      <>
        {url ? (
          <a
            href={url}
            target="_blank"
            rel="noopener noreferrer"
            onClick={event => event.stopPropagation()}
            className="block w-fit text-brand underline"
          >
            {name}
          </a>
        ) : (
          <span className="block w-fit">{name}</span>
        )}
        <span className="font-normal text-slate-500 text-xs">
          {pickLang(ASSET_TYPES[asset_type], lang)} · v{version}
        </span>
      </>
    ),
  },
  { key: 'campaign', label: { ar: 'الحملة', en: 'Campaign' } },
  statusColumn(ASSET_STATUSES, lang),
  {
    key: 'license_expiry',
    label: { ar: 'الترخيص', en: 'Licence' },
    ltr: true,
    text: row => row.license_expiry ?? '—',
    // The empty date shows a dash here as in text above, so both forms of the cell agree.
    render: ({ license_expiry }) => (
      <span className={LICENSE_LOOKS[validityOf(license_expiry, today, SOON_DAYS)]}>{license_expiry ?? '—'}</span>
    ),
  },
]
