import { useLanguage } from '../../foundation/text/language'

/** What names a record, over what tells more of it. Both begin where the page does, in whatever language they are. */
export function TwoLines({ main, more }: { main: string | null; more: string }) {
  const { dir } = useLanguage()
  return (
    <span dir={dir} className="block max-w-64">
      <span className="block truncate font-semibold">
        <bdi>{main}</bdi>
      </span>
      <span className="block truncate font-normal text-slate-600 text-xs">
        <bdi>{more}</bdi>
      </span>
    </span>
  )
}
