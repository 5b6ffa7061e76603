import { useState } from 'react'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { chosenLayout, layoutsFor, PRINT_DOC_KINDS, saveLayoutChoice } from '../../foundation/tax/printLayouts'
import { useLanguage } from '../../foundation/text/language'
import { PrintLayoutPicker } from '../../sales/PrintLayoutPicker'
import { settingsText } from './texts'

const readChoices = () =>
  Object.entries(PRINT_DOC_KINDS).map(([kind, names]) => ({ kind, names, layout: chosenLayout(kind) }))

/** How this device prints each kind of document unless told otherwise. */
export function PrintLayoutsCard() {
  const { lang } = useLanguage()
  const [choices, setChoices] = useState(readChoices)
  return (
    <DashCard title={settingsText(lang, 'layouts_title')} testId="print-layouts">
      <p className="mb-4 text-sm text-slate-600">{settingsText(lang, 'layouts_body')}</p>
      <ul className="grid gap-3">
        {choices.map(({ kind, names, layout }) => (
          <li key={kind} className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1.5 text-sm">
            {names[lang]}
            <PrintLayoutPicker
              doc={`default-${kind}`}
              value={layout}
              allowed={layoutsFor(kind)}
              onChange={chosen => {
                saveLayoutChoice(kind, chosen)
                setChoices(readChoices())
              }}
              lang={lang}
            />
          </li>
        ))}
      </ul>
    </DashCard>
  )
}
