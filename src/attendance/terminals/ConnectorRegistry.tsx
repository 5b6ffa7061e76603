/*
 * Lists the makes of terminals, each with its level of support, the ways it can connect and a note
 * where there is one. All of it comes from the constant tables of deviceBrands, with the language
 * as the only thing that changes it. Nothing is loaded here, so the panel can show this list even
 * where the table of devices doesn't exist.
 */
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { DEVICE_BRANDS, DEVICE_CONNECTORS, DEVICE_SUPPORT_LEVELS } from './deviceBrands'
import { terminalText } from './texts'

/** Which makes of terminals there are, and how punches can come from them. */
export function ConnectorRegistry() {
  const { lang } = useLanguage()
  return (
    <section data-testid="connector-registry" className="grid gap-3">
      <p className="max-w-prose text-slate-600 text-sm">{terminalText(lang, 'connectors_hint')}</p>
      <ul className={`${cardCls} divide-y divide-slate-100`}>
        {DEVICE_BRANDS.map(({ code, name, level, paths, note }) => (
          <li key={code} data-testid={`brand-${code}`} className="px-4 py-2.5 text-sm">
            <div className="flex flex-wrap items-baseline gap-x-3">
              <bdi className="font-medium">{name}</bdi>
              <span className="text-slate-600 text-xs">{DEVICE_SUPPORT_LEVELS[level][lang]}</span>
            </div>
            <div className="mt-1 flex flex-wrap gap-1.5">
              {paths.map(path => {
                // Being ready belongs to the connector, not to the brand, so a path looks the same
                // under every brand that has it. The tick tells it without the colour.
                const { title, ready } = DEVICE_CONNECTORS[path]
                return (
                  <span
                    key={path}
                    className={`rounded-full px-2 py-0.5 text-xs ${ready ? 'bg-emerald-50 text-emerald-800' : 'bg-slate-100 text-slate-600'}`}
                  >
                    {title[lang]}
                    {ready && ' ✓'}
                  </span>
                )
              })}
            </div>
            {note && <p className="mt-1 text-slate-600 text-xs">{note[lang]}</p>}
          </li>
        ))}
      </ul>
    </section>
  )
}
