/*
 * Prints the current publisher's name and, where known, its two registration numbers on one
 * centred line that wraps when narrow. The publisher comes from a shared store, the labels from
 * the texts below.
 */
import { publisherName, publisherStore } from '../reference/publisher'
import { useStore } from '../store'
import { useLanguage } from '../text/language'
import { moduleTexts } from '../text/moduleTexts'

const publisherText = moduleTexts({
  cr: ['سجل تجاري', 'CR'],
  vat: ['رقم ضريبي', 'VAT'],
})

/** Who runs the service, in a line of small print. */
export function PublisherLine({ className = '' }: { className?: string }) {
  const { lang } = useLanguage()
  const publisher = useStore(publisherStore, ({ currentPublisherInfo }) => currentPublisherInfo)
  // For "cr" it reads cr_number; an empty number takes its label away too. The value stays left to
  // right within Arabic text.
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
