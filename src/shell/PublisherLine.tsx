import { publisherName, publisherStore } from '../foundation/reference/publisher'
import { useStore } from '../foundation/store'
import { useLanguage } from '../foundation/text/language'
import { moduleTexts } from '../foundation/text/moduleTexts'

const publisherText = moduleTexts({
  cr: ['سجل تجاري', 'CR'],
  vat: ['رقم ضريبي', 'VAT'],
})

/** Who runs the service, in a line of small print. */
export function PublisherLine({ className = '' }: { className?: string }) {
  const { lang } = useLanguage()
  const publisher = useStore(publisherStore, ({ currentPublisherInfo }) => currentPublisherInfo)
  const number = (key: 'cr' | 'vat') =>
    publisher[`${key}_number`] && (
      <span>
        {publisherText(lang, key)} <bdi dir="ltr">{publisher[`${key}_number`]}</bdi>
      </span>
    )
  return (
    <p data-testid="publisher-line" className={`flex flex-wrap justify-center gap-x-3 ${className}`}>
      <span>{publisherName(lang, publisher)}</span>
      {number('cr')}
      {number('vat')}
    </p>
  )
}
