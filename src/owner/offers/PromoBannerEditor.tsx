/*
 * Edits the public offer in a small card and saves it with the platform settings. The draft is
 * filled from main once, each field writes its change into it, and saving passes the whole draft
 * through offerColumns to the save function of the parent. It shares its draft helpers with
 * PublicOfferPanel, but does no loading of its own.
 */
import { useState } from 'react'
import type { PlatformSettings } from '../../foundation/backend/schema'
import { CheckField } from '../../foundation/forms/CheckField'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { showToast } from '../../foundation/kit/notices/toasts'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { EditorRow } from '../ads/designControls'
import type { useOperatorSettings } from '../settings/useOperatorSettings'
import { draftOf, OFFER_TEXTS, type OfferDraft, offerColumns, offerFailure } from './offerDraft'
import { offerText } from './texts'

interface PromoBannerEditorProps {
  /** As they were when the editor opened: it doesn't follow them. */
  main: Partial<PlatformSettings>
  /**
   * Typed from the hook itself, so the two can't drift apart. Its result is a failure to report,
   * or something falsy when the save went through.
   */
  save: ReturnType<typeof useOperatorSettings>['save']
}

/**
 * Leads from a field of the draft to the key of its caption. The titles use the same name in both,
 * but the bodies have captions of their own here: offer_body_ar is labelled by banner_body_ar. The
 * const assertion keeps the values as exact keys instead of plain strings.
 */
const CAPTIONS = {
  offer_title_ar: 'offer_title_ar',
  offer_title_en: 'offer_title_en',
  offer_body_ar: 'banner_body_ar',
  offer_body_en: 'banner_body_en',
} as const

/** The public offer in a few lines, beside the other things that are offered. */
export function PromoBannerEditor({ main, save }: PromoBannerEditorProps) {
  const { lang } = useLanguage()
  // The function runs only at mount, so what the operator is typing isn't overwritten when main
  // changes. To take up new settings the editor has to be mounted again.
  const [offer, setOffer] = useState(() => draftOf(main))
  // Builds on the offer of the current render, so each event should make one call: of two in a
  // row, the second would drop what the first changed.
  const change = (changes: Partial<OfferDraft>) => setOffer({ ...offer, ...changes })

  async function saveBanner() {
    const failure = await save(offerColumns(offer))
    // A failure is a returned value here, not an exception. The toast explains it and Form gets
    // false back; the draft is left alone, so nothing typed is lost.
    if (failure) {
      showToast(offerFailure(failure, lang))
      return false
    }
    showToast(offerText(lang, 'banner_saved'), 'success')
  }

  // The key of a text field decides more than its value: a name ending in en is written left to
  // right, others right to left, and offer_title_ar becomes the test id offer-title-ar. The form
  // id and these test ids are the same as in PublicOfferPanel, so a lookup would find both if they
  // were on one page.
  return (
    <section data-testid="offer-banner-editor" className={`${cardCls} p-4`}>
      <Form id="offer" minor onSave={saveBanner} recordName={null} saveLabel={offerText(lang, 'banner_save')}>
        <div className="flex flex-wrap items-center gap-x-6">
          <h2 className="font-semibold text-slate-900">{offerText(lang, 'banner_title')}</h2>
          <CheckField
            label={offerText(lang, 'banner_active')}
            checked={offer.offer_active}
            onChange={offer_active => change({ offer_active })}
            testId="offer-active"
          />
        </div>
        <div className="mb-4 grid gap-x-8 md:grid-cols-2">
          {OFFER_TEXTS.map(key => (
            <EditorRow key={key} caption={offerText(lang, CAPTIONS[key])}>
              <input
                dir={key.endsWith('en') ? 'ltr' : 'rtl'}
                data-testid={key.replaceAll('_', '-')}
                value={offer[key]}
                onChange={({ target }) => change({ [key]: target.value })}
                className={inputCls}
              />
            </EditorRow>
          ))}
          <EditorRow caption={offerText(lang, 'banner_until')}>
            <DateInput
              data-testid="offer-until"
              value={offer.offer_until}
              onChange={({ target }) => change({ offer_until: target.value })}
              className="grow"
            />
          </EditorRow>
        </div>
      </Form>
    </section>
  )
}
