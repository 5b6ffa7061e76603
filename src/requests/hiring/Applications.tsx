/*
 * A collapsible list of the applications handed in as received: the summary shows their number
 * even while closed, and an empty array gives a line of text in place of entries. Contact,
 * referrer and note are optional, and each is drawn with its separator only when it has a value.
 * What people typed sits in bdi, so a name in one writing direction does not reorder the text
 * around it.
 */
import type { JobApplication } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { hiringText } from './texts'

/** Who applied for a position or was recommended, and how he is reached. */
export function Applications({ id, received }: { id: string; received: JobApplication[] }) {
  // The summary label comes from t, the other labels from hiringText, which needs the language
  // passed in.
  const { t, lang } = useLanguage()
  return (
    <details data-testid={`hr-apps-${id}`}>
      <summary className="w-fit cursor-pointer text-brand">
        {t('vac_apps')}: {received.length}
      </summary>
      {received.length === 0 && <p className="py-2 text-slate-600">{hiringText(lang, 'no_apps')}</p>}
      <ul className="mt-1 divide-y divide-slate-100">
        {received.map(({ id: key, applicant_name, contact, referred_by, note }) => (
          <li key={key} className="break-words py-2 text-slate-700 leading-6">
            <bdi className="font-medium text-slate-900">{applicant_name}</bdi>
            {contact && (
              <>
                {' · '}
                <bdi>{contact}</bdi>
              </>
            )}
            {referred_by && (
              <>
                {` · ${hiringText(lang, 'referred_by')}: `}
                <bdi>{shownPerson(referred_by, lang)}</bdi>
              </>
            )}
            {note && (
              <span className="block whitespace-pre-wrap text-slate-600">
                <bdi>{note}</bdi>
              </span>
            )}
          </li>
        ))}
      </ul>
    </details>
  )
}
