import type { Page } from 'playwright-core'

/** What Windows writes for the keys of a scanner while it is set to Arabic. */
const ARABIC: Record<string, string> = { A: 'ِ', B: 'لآ', C: '}', L: '/', b: 'لا', a: 'ش', l: 'م', x: 'ء', '/': 'ظ' }

const SIGNS: Record<string, string> = { '-': 'Minus', '/': 'Slash', ' ': 'Space', '*': 'Digit8' }
const codeOf = (sign: string) => SIGNS[sign] ?? (/\d/.test(sign) ? `Digit${sign}` : `Key${sign.toUpperCase()}`)

/**
 * Types as a scanner does: all keys of a code, then Enter, without waiting for the page. `gap` is its time between two
 * keys, in milliseconds.
 */
export async function scan(page: Page, code: string, { arabic = false, gap = 5 } = {}): Promise<void> {
  const keyboard = await page.context().newCDPSession(page)
  const begin = Date.now()
  const press = (key: string, place: number, about: { code: string; text: string; modifiers?: number }) => {
    const event = { key, timestamp: (begin + place * gap) / 1000, ...about }
    return [
      keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', ...event }),
      keyboard.send('Input.dispatchKeyEvent', { type: 'keyUp', ...event }),
    ]
  }
  await Promise.all([
    ...[...code].flatMap((sign, place) => {
      const written = (arabic && ARABIC[sign]) || sign
      return press(written, place, { code: codeOf(sign), text: written, modifiers: /[A-Z*]/.test(sign) ? 8 : 0 })
    }),
    ...press('Enter', code.length, { code: 'Enter', text: '\r' }),
  ])
  await keyboard.detach()
}
