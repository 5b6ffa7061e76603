/*
 * Lays out the values for a store's server as rows, each with its own copy button and a note on
 * where it belongs, and offers a brief for the developer that is copied as a whole. The values
 * come from the store's row, from fixed constants and, for the key, from the parent. A value that
 * isn't there is replaced by a short explanation without a copy button.
 */
import type { EcomStore } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { useLanguage } from '../../foundation/text/language'
import { CopyButton } from './CopyButton'
import { storeBrief } from './storeBrief'
import { useConnectText } from './texts'
import { ECOM_API_BASE, ECOM_TRACK_SCRIPT, trackingLineOf } from './trackingLine'

interface ConnectionKitProps {
  store: EcomStore
  /** A key of this store that was made on this screen. */
  plainKey: string | undefined
}

/** Each value that the store's server needs, beside the place where it belongs. */
export function ConnectionKit({ store, plainKey }: ConnectionKitProps) {
  const { lang } = useLanguage()
  const text = useConnectText()
  // Without a line, its row reads that tracking is off, and the brief leaves tracking out.
  const line = trackingLineOf(store)
  // Script and token enter the brief together or not at all: spreading a missing line adds no
  // fields. The plain key isn't part of it, so the copied brief has to be completed with the key
  // separately.
  const brief = {
    name: store.name,
    base: ECOM_API_BASE,
    ...(line && { script: ECOM_TRACK_SCRIPT, token: store.track_token }),
  }
  // The first entry is the React key and goes into the test ids, so it must be unique and isn't
  // translated. The fourth is shown only if the third is missing or empty: with no plainKey, the
  // row "key" shows the text of key_hidden. Rows whose value is expected to be there need no such
  // text.
  const values: [key: string, name: string, value: string | null | undefined, missing: string, place: string][] = [
    ['address', text('kit_address'), ECOM_API_BASE, '', text('place_address')],
    ['header', text('kit_header'), 'x-api-key', '', text('place_header')],
    ['key', text('kit_key'), plainKey, text('key_hidden'), text('place_key')],
    ['slug', text('kit_slug'), store.slug, '', text('place_slug')],
    ['line', text('kit_line'), line, text('tracking_off'), text('place_line')],
  ]
  return (
    <DashCard
      title={text('kit')}
      action={
        <CopyButton
          testId="ecg-brief"
          value={storeBrief(brief, lang)}
          label={text('brief')}
          done={text('brief_copied')}
        />
      }
    >
      <p className="mb-3 text-slate-600 text-sm">{text('kit_note')}</p>
      <dl className="grid gap-3 text-sm">
        {values.map(([key, name, value, missing, place]) => (
          <div key={key} className="grid items-start gap-x-4 gap-y-1 md:grid-cols-[9rem_1fr_16rem]">
            <dt className="text-slate-600">{name}</dt>
            <dd data-testid={`ecg-kit-${key}`} className="flex min-w-0 items-start gap-3">
              {value ? (
                <>
                  <code dir="ltr" className="min-w-0 break-all text-slate-900">
                    {value}
                  </code>
                  <CopyButton testId={`ecg-copy-${key}`} value={value} />
                </>
              ) : (
                <span className="rounded-md bg-amber-50 px-2 text-amber-950">{missing}</span>
              )}
            </dd>
            <dd className="text-slate-500 text-xs leading-5">{place}</dd>
          </div>
        ))}
      </dl>
    </DashCard>
  )
}
