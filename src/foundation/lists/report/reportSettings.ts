import type { LetterheadSettings } from '../../paper/reportSpec'

let settings: LetterheadSettings = {}

/** The company that reports name when their screen names none. It is read when a report is made. */
export const reportSettings = (): LetterheadSettings => settings

export function setReportSettings(row: LetterheadSettings | null | undefined): LetterheadSettings {
  settings = row ?? {}
  return settings
}
