import { act, createEvent, fireEvent, render, screen } from '@testing-library/react'
import type { ReactElement, ReactNode } from 'react'
import { APP_DICTIONARY } from '../src/foundation/text/dictionary'
import { LanguageProvider } from '../src/foundation/text/LanguageProvider'
import { type Lang, storeLang } from '../src/foundation/text/language'

const WithTexts = ({ children }: { children: ReactNode }) => (
  <LanguageProvider dictionary={APP_DICTIONARY}>{children}</LanguageProvider>
)

/** Draws a screen with the app's texts, for a test that reads or touches it. */
export function show(ui: ReactElement, lang: Lang = 'en') {
  storeLang(lang)
  return render(ui, { wrapper: WithTexts })
}

export const field = (testId: string) => screen.getByTestId<HTMLInputElement>(testId)
export const click = (testId: string) => fireEvent.click(field(testId))
export const type = (testId: string, value: string) => fireEvent.change(field(testId), { target: { value } })

/** Types as a scanner does: as quickly, however busy this computer is. */
export function scan(code: string, target = document.activeElement ?? document.body): void {
  const keys = [...code, 'Enter'].map(key => createEvent.keyDown(target, { key }))
  for (const key of keys) Object.defineProperty(key, 'timeStamp', { value: keys[0].timeStamp })
  act(() => {
    for (const key of keys) fireEvent(target, key)
  })
}
