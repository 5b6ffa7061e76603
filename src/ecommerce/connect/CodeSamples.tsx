/*
 * Shows one card for each route of the API, with a sample call in the language chosen above them.
 * The choice is the only state; the samples are written anew from it on each render and nothing is
 * sent. The address shown at the top is the same constant that goes into the samples, so the two
 * can't drift apart.
 */
import { useState } from 'react'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { Segments } from '../../foundation/kit/Segments'
import { ScrollArea } from '../../foundation/kit/screens/ScrollArea'
import { KEY_PREFIX } from '../stores/storeKeys'
import { apiCodeSample, SAMPLE_LANGUAGES, SAMPLE_ROUTES, type SampleLanguage, type SampleRoute } from './apiCodeSample'
import { CopyButton } from './CopyButton'
import { useConnectText } from './texts'
import { ECOM_API_BASE } from './trackingLine'

/**
 * The cast is needed because Object.keys answers plain strings. The order of the keys in
 * SAMPLE_ROUTES is the order of the cards.
 */
const ROUTES = Object.keys(SAMPLE_ROUTES) as SampleRoute[]
/**
 * Built once for the module, since the names of the languages don't depend on the language of the
 * page.
 */
const LANGUAGES = (Object.keys(SAMPLE_LANGUAGES) as SampleLanguage[]).map(key => ({
  key,
  label: SAMPLE_LANGUAGES[key],
}))

/** Every call of a store's server, ready to paste. */
export function CodeSamples() {
  const text = useConnectText()
  // One choice for all cards, so that the calls can be followed from one to the next in the same
  // language.
  const [language, setLanguage] = useState<SampleLanguage>('curl')
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-6 gap-y-2 text-sm">
        <Segments
          testId="ecg-language"
          label={text('language')}
          options={LANGUAGES}
          selected={language}
          onSelect={setLanguage}
        />
        <p>
          {text('base')}: <code dir="ltr">{ECOM_API_BASE}</code>
        </p>
        <p>
          {text('header')}: <code dir="ltr">x-api-key: {KEY_PREFIX}…</code>
        </p>
      </div>
      <div className="grid items-start gap-4 xl:grid-cols-2">
        {ROUTES.map(route => {
          // No key is passed, so the placeholder of apiCodeSample stands where a sample spells one
          // out. The same string is shown and copied.
          const sample = apiCodeSample(route, language, ECOM_API_BASE)
          return (
            <DashCard
              key={route}
              title={text(route)}
              action={<CopyButton testId={`ecg-sample-copy-${route}`} value={sample} />}
            >
              <p className="mb-3 text-slate-600 text-sm">{text(`${route}_note`)}</p>
              <ScrollArea dir="ltr" className="rounded-lg bg-slate-900 p-3 text-slate-100">
                <pre data-testid={`ecg-sample-${route}`} className="text-xs leading-5">
                  {sample}
                </pre>
              </ScrollArea>
            </DashCard>
          )
        })}
      </div>
    </>
  )
}
