/*
 * Shows the reference part of the guide: a table of the API's errors beside three lists of advice.
 * All of it is fixed content picked by the language of the page, so nothing is loaded and no state
 * is kept. The error table is built from API_ERROR_CODES itself, so an entry added there appears
 * here without further work.
 */
import { DashCard } from '../../foundation/dashboard/DashCard'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { useLanguage } from '../../foundation/text/language'
import { API_ERROR_CODES } from './apiErrors'
import { GUIDE_POINTS } from './guideContent'
import { useConnectText } from './texts'

/**
 * Each text is its own React key, so a list must not hold the same text twice.
 */
const Points = ({ points }: { points: string[] }) => (
  <ul className="grid list-disc gap-1.5 ps-5 text-slate-700 text-sm leading-6">
    {points.map(point => (
      <li key={point}>{point}</li>
    ))}
  </ul>
)

/** What a developer looks up: fields, errors, where the line goes on each platform, and how the key stays safe. */
export function GuideReference() {
  const { lang } = useLanguage()
  const text = useConnectText()
  const { fields, platforms, tips } = GUIDE_POINTS[lang]
  // The language picks the field with the meaning: in English, conflict becomes a row with the
  // code "conflict", the status "409" and the English sentence. Entries keep the order in which
  // they are declared.
  const errors = Object.entries(API_ERROR_CODES).map(([code, { http, [lang]: meaning }]) => ({
    code,
    http: String(http),
    meaning,
  }))
  return (
    <div className="grid items-start gap-4 xl:grid-cols-2">
      <DashCard title={text('errors')}>
        <DataTable
          noSort
          cols={[
            { key: 'code', label: text('code'), ltr: true },
            { key: 'http', label: 'HTTP', ltr: true },
            { key: 'meaning', label: text('meaning') },
          ]}
          rows={errors}
        />
      </DashCard>
      <div className="grid gap-4">
        <DashCard title={text('fields')}>
          <Points points={fields} />
        </DashCard>
        <DashCard title={text('platforms')}>
          <Points points={platforms} />
          <p className="mt-3 text-slate-600 text-sm leading-6">{text('platforms_note')}</p>
        </DashCard>
        <DashCard title={text('tips')}>
          <Points points={tips} />
        </DashCard>
      </div>
    </div>
  )
}
