/*
 * Loads the stored settings, lets the operator edit the public offer and publishes it. What the
 * fields show is the stored offer with the typed changes laid over it. Publishing saves that
 * merged offer with its texts trimmed and then drops the typed changes, so the stored values show
 * through again. The message afterwards tells whether the public can see the offer now, which
 * depends on the switch and on the end date.
 */
import { useState } from 'react'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { showToast } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { useOperatorSettings } from '../settings/useOperatorSettings'
import { draftOf, OFFER_TEXTS, type OfferDraft, offerColumns, offerFailure } from './offerDraft'
import { offerText } from './texts'

/** The one offer that everybody sees, before signing in and in the guide. */
export function PublicOfferPanel() {
  const { lang } = useLanguage()
  const { settings, loading, error, reload, save } = useOperatorSettings()
  /** Only what was changed here: the rest follows what is stored. */
  const [typed, setTyped] = useState<Partial<OfferDraft>>({})
  // An error matters only while loading is still set; after that the form stays, whatever error
  // holds. Hooks must stay above this return, since React needs the same ones called in every
  // render.
  if (loading) return error ? <NotLoaded id="offer" onRetry={reload} /> : <ScreenLoading />

  // The typed changes come last so that they win. A field that was emptied is a change too: its
  // empty text replaces the stored one, while a field never touched has no key in typed and lets
  // the stored value through.
  const offer = { ...draftOf(settings), ...typed }
  // A title of spaces counts as none, because publishing trims it away. One language is enough.
  // The form's check refuses a nameless offer only when it is switched on, so an offer that is off
  // can be saved without a title.
  const isNameless = !offer.offer_title_ar.trim() && !offer.offer_title_en.trim()

  async function publish() {
    const failure = await save(offerColumns(offer, text => text.trim()))
    if (failure) {
      showToast(offerFailure(failure, lang))
      return false
    }
    // Cleared only after the save went through: on a failure the typed changes remain, to be
    // corrected or sent again. The offer read below is still the one from this render, so the
    // message is about what was just saved.
    setTyped({})
    // Dates written as YYYY-MM-DD sort correctly as text, so 2026-03-09 is before 2026-03-10. An
    // offer still runs on its last day, and an empty date means no end. With a past date the
    // message is the hidden one, even if the offer is switched on.
    const isOver = offer.offer_until !== '' && offer.offer_until < todayISO()
    showToast(offerText(lang, offer.offer_active && !isOver ? 'live' : 'hidden'), 'success')
  }

  return (
    <div className="grid gap-4">
      <PageHeading title={offerText(lang, 'title')} />
      <section data-testid="offer-editor" className={`${cardCls} max-w-4xl p-5`}>
        <p className="mb-3 text-slate-600 text-sm leading-6">{offerText(lang, 'note')}</p>
        <Form
          id="offer"
          onSave={publish}
          recordName={null}
          saveLabel={offerText(lang, 'publish')}
          check={() => (offer.offer_active && isNameless ? offerText(lang, 'no_title') : null)}
        >
          <CheckField
            label={offerText(lang, 'offer_active')}
            checked={offer.offer_active}
            onChange={offer_active => setTyped({ ...typed, offer_active })}
            testId="offer-active"
            className="mb-2"
          />
          <div className="grid gap-x-4 sm:grid-cols-2">
            {OFFER_TEXTS.map(key => {
              // One loop draws titles and bodies: a key with body in it gets a textarea of three
              // rows, the others an input with rows left undefined. The change handler below
              // spells out its event type by the one thing it reads, so that it fits both
              // elements.
              const Control = key.includes('body') ? 'textarea' : 'input'
              return (
                <FieldLabel key={key} label={offerText(lang, key)}>
                  <Control
                    dir={key.endsWith('en') ? 'ltr' : 'rtl'}
                    rows={key.includes('body') ? 3 : undefined}
                    data-testid={key.replaceAll('_', '-')}
                    value={offer[key]}
                    onChange={({ target }: { target: { value: string } }) =>
                      setTyped({ ...typed, [key]: target.value })
                    }
                    className={inputCls}
                  />
                </FieldLabel>
              )
            })}
            <FieldLabel label={offerText(lang, 'offer_until')}>
              <DateInput
                data-testid="offer-until"
                value={offer.offer_until}
                onChange={({ target }) => setTyped({ ...typed, offer_until: target.value })}
              />
            </FieldLabel>
          </div>
        </Form>
      </section>
    </div>
  )
}
