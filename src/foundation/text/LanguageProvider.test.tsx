import { act, render, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { APP_DICTIONARY } from './dictionary'
import { LanguageProvider } from './LanguageProvider'
import { useLanguage } from './language'

function Toggle() {
  const { lang, t, setLang } = useLanguage()
  return (
    <button type="button" onClick={() => setLang?.(lang === 'ar' ? 'en' : 'ar')}>
      {t('save')}
    </button>
  )
}

const open = () =>
  render(
    <LanguageProvider dictionary={APP_DICTIONARY}>
      <Toggle />
    </LanguageProvider>,
  )
const page = () => {
  const { dir, lang } = document.documentElement
  return [screen.getByRole('button').textContent, dir, lang, document.title]
}
const ARABIC = ['حفظ', 'rtl', 'ar', 'NAVO ERP v3']
const ENGLISH = ['Save', 'ltr', 'en', 'NAVO ERP v3']

beforeEach(() => localStorage.clear())

test('the chosen language holds at once and after a reload', () => {
  const { unmount } = open()
  expect(page()).toEqual(ARABIC)
  act(() => screen.getByRole('button').click())
  expect(page()).toEqual(ENGLISH)
  unmount()
  open()
  expect(page()).toEqual(ENGLISH)
})

test('an unknown stored language is Arabic', () => {
  localStorage.setItem('erp_lang', 'fr')
  open()
  expect(page()).toEqual(ARABIC)
})

test('the language can be switched where storage is closed', () => {
  const refuse = () => {
    throw new DOMException('denied', 'SecurityError')
  }
  vi.spyOn(Storage.prototype, 'getItem').mockImplementation(refuse)
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(refuse)
  open()
  act(() => screen.getByRole('button').click())
  expect(page()).toEqual(ENGLISH)
  vi.restoreAllMocks()
})
