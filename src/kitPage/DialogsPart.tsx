/*
 * Shows buttons that open a modal in four forms and buttons that raise three kinds of toast. The
 * chosen entry of SIZES is held in state and supplies the modal's props, so a single Modal serves
 * all four. The drawer holds the tables part, the others an invoice form whose delete button opens
 * a second modal inside the first.
 */
import { useState } from 'react'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { Form } from '../foundation/forms/Form'
import { DateInput } from '../foundation/forms/fields'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { showToast } from '../foundation/kit/notices/toasts'
import { inputCls, secondaryBtnCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { TablesPart } from './TablesPart'
import { useSay } from './useSay'

/**
 * The size value names the entry: it is the React key, the end of the test id and the test for the
 * drawer's content. What the modal receives is props, so small passes nothing and wide passes a
 * flag. The ar and en keys must match the language codes, since the label is read as dialog[lang].
 */
const SIZES = [
  { size: 'small', ar: 'نافذة', en: 'Dialog', props: {} },
  { size: 'wide', ar: 'نافذة عريضة', en: 'Wide dialog', props: { wide: true } },
  { size: 'drawer', ar: 'سجل كامل', en: 'Whole record', props: { size: 'drawer' } },
  { size: 'sheet', ar: 'سجل بجانب الصفحة', en: 'Record beside the page', props: { size: 'sheet' } },
] as const

/**
 * Each text is both the button's label and the message of its toast, and kind is passed on to
 * showToast. With as const, kind keeps its literal type and is not widened to string.
 */
const TOASTS = [
  { kind: 'success', ar: 'حُفظت الفاتورة INV-2026-00042', en: 'Invoice INV-2026-00042 saved' },
  { kind: 'info', ar: 'تُحدَّث الأسعار الآن', en: 'Prices are being updated' },
  { kind: 'error', ar: 'تعذّر الحفظ: لا يوجد اتصال', en: 'Not saved: there is no connection' },
] as const

export function DialogsPart() {
  const { lang, t } = useLanguage()
  // Holds the whole entry and not just a flag; null means closed. Spreading open?.props is fine
  // then too, because spreading undefined in JSX adds no props.
  const [open, setOpen] = useState<(typeof SIZES)[number] | null>(null)
  const [confirming, setConfirming] = useState(false)
  // The date lives here, outside the modal, so an edited value is still there when the dialog is
  // opened again. The customer field is uncontrolled and has no such state.
  const [due, setDue] = useState('2026-11-01')
  const say = useSay()
  const close = () => setOpen(null)

  // In the toast buttons the rest pattern takes kind out and leaves an object with just ar and en,
  // to be indexed by lang. Only the success toast gets an action, a print button that does
  // nothing; the others get an empty list. The confirming modal is a child of the outer modal but
  // a sibling of its form, since HTML allows no form within a form.
  return (
    <div className="flex flex-wrap gap-2">
      {SIZES.map(dialog => (
        <button
          key={dialog.size}
          type="button"
          data-testid={`kit-open-${dialog.size}`}
          className={secondaryBtnCls}
          onClick={() => setOpen(dialog)}
        >
          {dialog[lang]}
        </button>
      ))}
      {TOASTS.map(({ kind, ...text }) => (
        <button
          key={kind}
          type="button"
          data-testid={`kit-toast-${kind}`}
          className={secondaryBtnCls}
          onClick={() => showToast(text[lang], kind, kind === 'success' ? [{ label: t('print'), run: () => {} }] : [])}
        >
          {text[lang]}
        </button>
      ))}

      <Modal open={open !== null} onClose={close} title={say('تعديل الفاتورة', 'Edit invoice')} {...open?.props}>
        {open?.size === 'drawer' ? (
          <TablesPart />
        ) : (
          <Form
            id="kit-dialog"
            recordName="INV-2026-00042"
            onSave={() => true}
            foot={
              <button
                type="button"
                data-testid="kit-open-nested"
                className={`${secondaryBtnCls} ms-auto text-rose-700!`}
                onClick={() => setConfirming(true)}
              >
                {t('delete')}
              </button>
            }
          >
            <FieldLabel label={say('العميل', 'Customer')}>
              <input required className={inputCls} defaultValue="ACME Trading (KSA) Ltd." />
            </FieldLabel>
            <FieldLabel label={say('تاريخ الاستحقاق', 'Due date')}>
              <DateInput value={due} onChange={({ target }) => setDue(target.value)} />
            </FieldLabel>
          </Form>
        )}
        <Modal
          open={confirming}
          onClose={() => setConfirming(false)}
          title={say('حذف الفاتورة؟', 'Delete the invoice?')}
        >
          <Form id="kit-delete" recordName={null} onSave={close} saveLabel={t('delete')} danger>
            <p className="mb-4 text-sm">
              {say('لا يمكن التراجع عن الحذف.', 'A deleted invoice can’t be brought back.')}
            </p>
          </Form>
        </Modal>
      </Modal>
    </div>
  )
}
