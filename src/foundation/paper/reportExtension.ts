import type { ReportSpec } from './reportSpec'

/**
 * Lays what a user chose in a report table over a document that the screen builds itself.
 * `extension` is the function that the table puts into its `specRef`.
 */
export function mergeReportExtension(spec: ReportSpec, extension?: (() => ReportSpec) | null): ReportSpec {
  const first = spec.sections?.[0]
  if (!extension || !first) return spec
  const { filters = [], sections = [] } = extension()
  return {
    ...spec,
    filters: [...(spec.filters ?? []), ...filters],
    sections: sections.map((section, at) => {
      const chosen = Object.entries(section).filter(([, value]) => value !== undefined)
      return {
        ...first,
        // Balances before and after all records, not those of each group.
        opening: at === 0 ? first.opening : undefined,
        closing: at === sections.length - 1 ? first.closing : undefined,
        ...Object.fromEntries(chosen),
        title: section.title || first.title,
      }
    }),
  }
}
