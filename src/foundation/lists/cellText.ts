const NUMBER = /^[+-]?(\d[\d,]*)?(\.\d+)?%?$/
const PHONE = /^\+\d[\d ()-]*$/

/** Text that no spreadsheet runs as a formula: what could start one gets an apostrophe in front. */
export function harmlessText(text: string): string {
  const risky = /^[=@]/.test(text) || (/^[+\-\t\r\n]/.test(text) && !NUMBER.test(text) && !PHONE.test(text))
  return risky ? `'${text}` : text
}
