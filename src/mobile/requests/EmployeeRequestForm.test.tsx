/*
 * Opens the inquiry form with different prefilled notes and checks that each keeps a draft of its
 * own.
 */
import { expect, test } from 'vitest'
import { field, show, type } from '../../../tests/screen'
import { EmployeeRequestForm } from './EmployeeRequestForm'

test('what was begun about one paper stays there, and is no request about another', () => {
  const nothing = () => {}
  const noteAbout = (note: string) => {
    const prefill = { type: 'inquiry' as const, note }
    const { unmount } = show(
      <EmployeeRequestForm kind="inquiry" prefill={prefill} onBack={nothing} onSent={nothing} onAuthFail={nothing} />,
    )
    return { text: field('req-note').value, unmount }
  }
  const passport = noteAbout('passport')
  type('req-note', 'passport, please')
  // The form is gone before the next one opens, so the text found at the end comes from the kept
  // draft and not from component state.
  passport.unmount()
  const permit = noteAbout('permit')
  expect(permit.text).toBe('permit')
  permit.unmount()
  expect(noteAbout('passport').text).toBe('passport, please')
})
