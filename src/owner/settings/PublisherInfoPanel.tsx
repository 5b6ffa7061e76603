/*
 * Frames PublisherForm in a titled card and passes the caller's settings and save on unchanged. As
 * minor comes after the spread, the form is minor here, while the dialog of SellerNotice leaves
 * that out.
 */
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { PublisherForm, type PublisherFormProps } from './PublisherForm'
import { settingsText } from './texts'

/** Who runs the service, as its pages and the operator's own invoices say. */
export function PublisherInfoPanel(props: PublisherFormProps) {
  const { lang } = useLanguage()
  return (
    <section data-testid="publisher-card" className={`${cardCls} p-5`}>
      <h2 className="font-semibold text-slate-900">{settingsText(lang, 'publisher_title')}</h2>
      <p className="mt-1 mb-4 text-slate-600 text-sm leading-6">{settingsText(lang, 'publisher_note')}</p>
      <PublisherForm {...props} minor />
    </section>
  )
}
