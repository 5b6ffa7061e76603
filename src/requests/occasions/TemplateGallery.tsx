/*
 * Lets the reader pick a greeting card, see it in large with sample words and, with the right to
 * do so, fill it in and publish it. Two states steer the dialog: the chosen kind and whether it is
 * being filled in; the form shows only when both are set. The typed words live in the gallery and
 * not in the form, so they outlast going back and choosing another card. CardForm edits them
 * through onChange and passes them to onUse when saved.
 */
import { useMemo, useState } from 'react'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { inputCls, primaryBtnCls } from '../../foundation/kit/theme'
import { ColleagueInput } from '../../foundation/records/ColleagueInput'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { CardPicture } from './CardPicture'
import { CARD_KEYS, type CardKey, cardHeading } from './cardKinds'

/**
 * These keys are also the names that the text helper in CardForm accepts, so a new plain text
 * field starts here. The values are the blank start of the form.
 */
const EMPTY = { name: '', position: '', department: '', message: '' }
/**
 * The date is kept apart because it starts at today and has its own input.
 */
type TypedCard = typeof EMPTY & { date: string }

interface TemplateGalleryProps {
  /**
   * Decides between the button that opens the form and a note about the missing right. Looking at
   * the cards is possible either way.
   */
  mayUse: boolean
  /** Tells whether it was saved. */
  onUse: (kind: CardKey, data: TypedCard) => Promise<boolean>
  onClose: () => void
}

/** The greeting cards to choose from, and what stands on the chosen one. */
export function TemplateGallery({ mayUse, onUse, onClose }: TemplateGalleryProps) {
  const { t, lang } = useLanguage()
  // Stays set when the reader comes back from the form, so the gallery reopens with the same card
  // marked and previewed.
  const [kind, setKind] = useState<CardKey | null>(null)
  const [filling, setFilling] = useState(false)
  // The function form runs on the first render only, so the blank card and today's date aren't
  // built again with each key typed.
  const [data, setData] = useState<TypedCard>(() => ({ ...EMPTY, date: todayISO() }))
  // Kept between renders because CardPicture redraws for a new data object. Without the memo,
  // choosing one card would redraw the samples of them all.
  const sample = useMemo(() => ({ name: t('ss_tpl_sample_name'), message: t('ss_tpl_sample_msg') }), [t])
  // The large preview has room for a position and a date, which the small samples leave out.
  const largeSample = useMemo(() => ({ ...sample, position: t('ss_tpl_sample_pos'), date: todayISO() }), [sample, t])

  return (
    <Modal open wide title={t('ss_tpl_title')} onClose={onClose}>
      <div data-testid="tpl-gallery">
        {kind && filling ? (
          <CardForm kind={kind} data={data} onChange={setData} onUse={onUse} onBack={() => setFilling(false)} />
        ) : (
          <>
            <div className="grid grid-cols-2 gap-3 sm:grid-cols-3 lg:grid-cols-4">
              {CARD_KEYS.map(key => (
                <button
                  key={key}
                  type="button"
                  data-testid={`tpl-${key}`}
                  aria-pressed={key === kind}
                  onClick={() => setKind(key)}
                  className="cursor-pointer rounded-xl border-2 border-transparent p-1.5 text-slate-700 text-sm transition-colors hover:bg-slate-50 aria-pressed:border-brand aria-pressed:bg-brand-tint"
                >
                  <CardPicture kind={key} data={sample} className="rounded-lg shadow-sm" />
                  <span className="mt-1.5 block">{cardHeading(key, lang)}</span>
                </button>
              ))}
            </div>
            {kind && (
              <div
                // Below fourteen cards it would go unnoticed.
                ref={element => element?.scrollIntoView?.({ block: 'nearest', behavior: 'smooth' })}
                key={kind}
                className="mt-5 grid justify-items-center gap-4 border-slate-200 border-t pt-5"
              >
                <div data-testid="tpl-preview" className="w-full max-w-lg">
                  <CardPicture kind={kind} data={largeSample} className="rounded-2xl shadow-md" />
                </div>
                {mayUse ? (
                  <button
                    type="button"
                    data-testid="tpl-use"
                    onClick={() => setFilling(true)}
                    className={primaryBtnCls}
                  >
                    {t('ss_tpl_use')}
                  </button>
                ) : (
                  <p className="text-slate-600 text-sm">{t('ss_tpl_no_perm')}</p>
                )}
              </div>
            )}
          </>
        )}
      </div>
    </Modal>
  )
}

/**
 * The form holds no copy of the data: each change goes up through onChange and returns as a new
 * data prop, which also feeds the live picture.
 */
interface CardFormProps {
  kind: CardKey
  data: TypedCard
  onChange: (data: TypedCard) => void
  onUse: TemplateGalleryProps['onUse']
  onBack: () => void
}

/**
 * Cancel is turned into a step back to the gallery, so it leaves the dialog open and the typed
 * words untouched.
 */
function CardForm({ kind, data, onChange, onUse, onBack }: CardFormProps) {
  const { t } = useLanguage()
  // Builds the shared props of a plain text field. For 'message' that is the test id tpl-message,
  // the current message and a handler that writes only that key. Name and date are wired by hand
  // because their inputs differ.
  const text = (key: keyof typeof EMPTY) => ({
    'data-testid': `tpl-${key}`,
    value: data[key],
    // Makes a new object instead of changing the old one. The card's memo compares by identity, so
    // a change in place would leave the live picture as it was.
    onChange: ({ target }: { target: { value: string } }) => onChange({ ...data, [key]: target.value }),
    className: inputCls,
  })
  return (
    <Form
      id="tpl"
      recordName={data.name}
      saveLabel={t('ann_publish')}
      onSave={() => onUse(kind, data)}
      onCancel={onBack}
      cancelLabel={t('back')}
    >
      <div className="grid gap-x-6 lg:grid-cols-2">
        <div data-testid="tpl-live" className="mb-5 lg:order-last">
          <CardPicture kind={kind} data={data} className="rounded-2xl shadow-md" />
        </div>
        <div>
          <FieldLabel label={t('ms_person')}>
            <ColleagueInput
              data-testid="tpl-name"
              required
              value={data.name}
              onText={name => onChange({ ...data, name })}
            />
          </FieldLabel>
          <div className="grid gap-x-4 sm:grid-cols-2">
            <FieldLabel label={t('ss_tpl_position')}>
              <input {...text('position')} />
            </FieldLabel>
            <FieldLabel label={t('ss_f_department')}>
              <input {...text('department')} />
            </FieldLabel>
          </div>
          <FieldLabel label={t('ss_tpl_message')}>
            <textarea rows={3} {...text('message')} />
          </FieldLabel>
          <FieldLabel label={t('ss_ms_date')}>
            <DateInput
              data-testid="tpl-date"
              value={data.date}
              onChange={({ target }) => onChange({ ...data, date: target.value })}
            />
          </FieldLabel>
        </div>
      </div>
    </Form>
  )
}
