import { useState } from 'react'
import { AdCanvas } from '../../foundation/ads/AdCanvas'
import { AD_RATIOS, type AdDesign, fullPage, normalizeAdDesign } from '../../foundation/ads/design'
import { supabase } from '../../foundation/backend/client'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import type { PlacedAd } from '../../foundation/backend/schema'
import { CheckField } from '../../foundation/forms/CheckField'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { showToast } from '../../foundation/kit/notices/toasts'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { AdSettings } from './AdSettings'
import { adState } from './adState'
import { DesignElementEditor } from './DesignElementEditor'
import { ownerDbErrorText } from './databaseErrors'
import { AD_LINK_LABELS, AD_PLACEMENT_LABELS } from './labels'
import { linkFault } from './linkFault'
import { studioText } from './texts'

/** A stored ad, or what a new one begins with. */
export type OpenAd = Pick<PlacedAd, 'id' | 'placement' | 'design' | 'sort'> & Partial<PlacedAd>

interface AdEditorProps {
  ad: OpenAd
  onClose: () => void
  onSaved: () => Promise<void>
}

const isOfferedLink = (kind: unknown): kind is keyof typeof AD_LINK_LABELS =>
  typeof kind === 'string' && kind in AD_LINK_LABELS

export function AdEditor({ ad, onClose, onSaved }: AdEditorProps) {
  const { lang } = useLanguage()
  const [previewLang, setPreviewLang] = useState<Lang>(lang)
  const [design, setDesign] = useState<AdDesign>(() => normalizeAdDesign(ad.design))
  const [record, setRecord] = useState({
    title: ad.title ?? '',
    placement: ad.placement,
    active: ad.active ?? true,
    starts_on: ad.starts_on ?? '',
    ends_on: ad.ends_on ?? '',
    link_kind: ad.link_kind ?? 'offers',
    link_value: ad.link_value ?? '',
  })
  const change = (changes: Partial<typeof record>) => setRecord({ ...record, ...changes })
  const { link_kind } = record

  async function save() {
    const keepsLink = link_kind === 'url' || link_kind === 'plan'
    const stored = {
      ...record,
      id: ad.id,
      title: record.title.trim(),
      starts_on: record.starts_on || null,
      ends_on: record.ends_on || null,
      link_value: (keepsLink && record.link_value.trim()) || null,
      design: normalizeAdDesign(design),
      updated_at: new Date().toISOString(),
      // A stored ad may have been moved since it was opened.
      sort: ad.created_at ? undefined : ad.sort,
    }
    const { error } = await supabase.from('ads').upsert(stored)
    if (error) {
      showToast(isNotEnabled(error) ? studioText(lang, 'ads_missing_short') : ownerDbErrorText(error))
      return false
    }
    const isUnseen = ['hidden', 'ended'].includes(adState(stored))
    showToast(studioText(lang, isUnseen ? 'saved_hidden' : 'published'), 'success')
    await onSaved()
  }

  // Only the sign-in page has room for one behind it.
  const isBehind = design.layout === 'background' && record.placement === 'login'
  return (
    <Form
      id="ad"
      data-testid="ad-editor"
      onSave={save}
      recordName={null}
      check={() => linkFault(lang, link_kind, record.link_value)}
      saveLabel={studioText(lang, 'publish')}
      cancelLabel={studioText(lang, 'back')}
      onClose={onClose}
    >
      {/* The design is part of what leaving would lose. */}
      <input type="hidden" value={JSON.stringify(design)} />
      <div className="mb-4 grid gap-4">
        <section className={`${cardCls} grid gap-x-4 p-4 sm:grid-cols-2 xl:grid-cols-3`}>
          <FieldLabel label={studioText(lang, 'ad_name')}>
            <input
              dir="auto"
              data-testid="ad-title"
              value={record.title}
              onChange={({ target }) => change({ title: target.value })}
              className={inputCls}
            />
          </FieldLabel>
          <FieldLabel label={studioText(lang, 'placement')}>
            <ChoiceSelect
              choices={AD_PLACEMENT_LABELS}
              value={record.placement}
              onChoose={placement => change({ placement })}
              data-testid="ad-placement"
            />
          </FieldLabel>
          <CheckField
            label={studioText(lang, 'visible_to_customers')}
            checked={record.active}
            onChange={active => change({ active })}
            testId="ad-active"
            className="self-center"
          />
          <FieldLabel label={studioText(lang, 'starts_on')}>
            <DateInput
              data-testid="ad-starts"
              value={record.starts_on}
              onChange={({ target }) => change({ starts_on: target.value })}
            />
          </FieldLabel>
          <FieldLabel label={studioText(lang, 'ends_on')}>
            <DateInput
              data-testid="ad-ends"
              value={record.ends_on}
              onChange={({ target }) => change({ ends_on: target.value })}
            />
          </FieldLabel>
          <FieldLabel label={studioText(lang, 'when_clicked')}>
            <select
              data-testid="ad-link-kind"
              value={link_kind}
              onChange={({ target: { value } }) => isOfferedLink(value) && change({ link_kind: value, link_value: '' })}
              className={inputCls}
            >
              {/* One that was stored before it could be chosen stays until another is. */}
              {!isOfferedLink(link_kind) && <option value={link_kind}>{record.link_value}</option>}
              {Object.entries(AD_LINK_LABELS).map(([kind, label]) => (
                <option key={kind} value={kind}>
                  {label[lang]}
                </option>
              ))}
            </select>
          </FieldLabel>
          {link_kind === 'url' && (
            <FieldLabel label={studioText(lang, 'link')} className="sm:col-span-full">
              <input
                dir="ltr"
                data-testid="ad-link-value"
                placeholder="https://"
                value={record.link_value}
                onChange={({ target }) => change({ link_value: target.value })}
                className={inputCls}
              />
            </FieldLabel>
          )}
        </section>
        <AdSettings design={design} onChange={setDesign} previewLang={previewLang} onPreviewLang={setPreviewLang} />
        <section className={`${cardCls} p-4`}>
          <DesignElementEditor
            els={design.els}
            setEls={update => setDesign(now => ({ ...now, els: update(now.els) }))}
            renderStage={stage => (
              <div className={`mx-auto ${design.ratio === '3:4' ? 'max-w-[360px]' : 'max-w-[760px]'}`}>
                <AdCanvas design={isBehind ? fullPage(design) : design} lang={previewLang} {...stage}>
                  {isBehind && <SignInOutline ratio={design.ratio} />}
                </AdCanvas>
              </div>
            )}
          />
        </section>
      </div>
    </Form>
  )
}

/** How much of an ad behind the sign-in page a desk's screen shows, and where the form covers it. */
function SignInOutline({ ratio }: Pick<AdDesign, 'ratio'>) {
  const { lang } = useLanguage()
  const [across, down] = AD_RATIOS[ratio]
  const wider = across / down / (16 / 9)
  return (
    <span
      aria-hidden
      data-testid="ad-sign-in-outline"
      className="pointer-events-none absolute inset-0 m-auto block outline-2 outline-slate-500 outline-dashed"
      style={{ width: `${100 / Math.max(1, wider)}%`, height: `${100 * Math.min(1, wider)}%` }}
    >
      <span className="absolute top-[17%] left-[65%] grid h-[65%] w-[33%] place-content-center rounded-xl bg-white/80 text-slate-700 text-xs">
        {studioText(lang, 'sign_in_form')}
      </span>
    </span>
  )
}
