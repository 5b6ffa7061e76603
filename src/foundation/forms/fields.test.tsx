import { fireEvent, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { type ComponentProps, useState } from 'react'
import { expect, test, vi } from 'vitest'
import { DateInput, DateTimeInput, MonthInput, PasswordInput } from './fields'

type Field = typeof DateInput

/** A field that keeps what it sent, as forms do. */
function setup(Field: Field, start: string, attributes: Partial<ComponentProps<Field>> = {}) {
  const sent: string[] = []
  function Form() {
    const [value, setValue] = useState(start)
    return (
      <Field
        {...attributes}
        data-testid="field"
        value={value}
        onChange={({ target }) => {
          sent.push(target.value)
          setValue(target.value)
        }}
      />
    )
  }
  render(<Form />)
  return { sent, field: screen.getByTestId<HTMLInputElement>('field'), user: userEvent.setup() }
}

const before = '2026-01-31'

test.each<[string, Field, string, Partial<ComponentProps<Field>>, string, string, string[], string]>([
  ['Arabic digits', DateInput, before, {}, '٢٠٢٦٠٣١٥', '2026-03-15', ['2026-03-15'], '2026-03-15'],
  ['a pasted date', DateInput, before, {}, '5/3/2026', '2026-03-05', ['2026-03-05'], '2026-03-05'],
  ['a day that does not exist', DateInput, before, {}, '٢٠٢٦٠٢٣٠', '2026-02-30', [], '2026-02-30'],
  ['half a date', DateInput, before, {}, '20260', '2026-0', [], '2026-0'],
  ['a day without its zeros', DateInput, before, {}, '2026-3-5', '2026-3-5', ['2026-03-05'], '2026-03-05'],
  ['a month that does not exist', MonthInput, '2026-01', {}, '202613', '2026-13', [], '2026-13'],
  ['a month', MonthInput, '2026-01', {}, '202612', '2026-12', ['2026-12'], '2026-12'],
  ['a moment without a time', DateTimeInput, '', {}, '20260315', '2026-03-15', ['2026-03-15T09:00'], '2026-03-15'],
  [
    'a moment that had a time',
    DateTimeInput,
    '2026-01-31T14:30',
    {},
    '20260315',
    '2026-03-15',
    ['2026-03-15T14:30'],
    '2026-03-15',
  ],
])('%s', async (_, Field, start, attributes, typed, shown, expected, left) => {
  const { sent, field, user } = setup(Field, start, attributes)
  fireEvent.change(field, { target: { value: typed } })
  expect(field.value).toBe(shown)
  expect(sent).toEqual(expected)
  await user.click(field)
  await user.tab()
  expect(field.value).toBe(left)
  // What wasn't understood is never saved as what was there before.
  expect(field.validity.valid).toBe(sent.length > 0)
})

test.each<[string, Field, Partial<ComponentProps<Field>>, string, string[], string]>([
  ['a date', DateInput, {}, before, [''], ''],
  ['a required date', DateInput, { required: true }, before, [], before],
  ['a month', MonthInput, {}, '2026-01', [], '2026-01'],
  ['a moment', DateTimeInput, {}, '2026-01-31T14:30', [], '2026-01-31'],
])('clearing %s', async (_, Field, attributes, start, expected, left) => {
  const { sent, field, user } = setup(Field, start, attributes)
  await user.clear(field)
  await user.tab()
  expect(sent).toEqual(expected)
  expect(field.value).toBe(left)
})

test.each(['{Tab}', '{Enter}'])('a day alone is one of this month once it is done with %s', async key => {
  vi.setSystemTime('2026-02-10T09:00:00Z')
  const { sent, field, user } = setup(DateInput, before)
  await user.clear(field)
  await user.type(field, `5${key}`)
  expect([field.value, field.validity.valid, sent.at(-1)]).toEqual(['2026-02-05', true, '2026-02-05'])
  vi.useRealTimers()
})

test.each<[string, 'form' | 'div' | 'beside', string, string, string | undefined]>([
  ['an invoice of the old year', 'form', '2027-01-02', '28/12', undefined],
  ['a movement that the statement corrects, in a row with its form', 'beside', '2027-01-02', '28/12', undefined],
  ['an instalment of the new year', 'form', '2026-12-30', '5/1', undefined],
  ['a leave in some months', 'form', '2027-01-02', '1/9', '2027-09-01'],
  ['the report of a whole year, at its end', 'div', '2026-12-30', '1/1', '2026-01-01'],
])('a day without its year: %s', async (_, place, today, typed, expected) => {
  vi.setSystemTime(`${today}T09:00:00Z`)
  const sent: string[] = []
  const Around = place === 'form' ? place : 'div'
  render(
    <Around>
      {place === 'beside' && <form id={place} />}
      <DateInput
        form={place === 'beside' ? place : undefined}
        data-testid="field"
        value=""
        onChange={({ target }) => sent.push(target.value)}
      />
    </Around>,
  )
  const field = screen.getByTestId<HTMLInputElement>('field')
  await userEvent.type(field, `${typed}{Tab}`)
  expect(sent.at(-1)).toBe(expected)
  if (!expected) expect([field.value, field.validationMessage]).toEqual([typed, expect.stringContaining('السنة')])
  vi.useRealTimers()
})

test.each([
  ['2026-10', ['2026-10']],
  ['2026-1{Tab}', ['2026-01']],
])('a month typed as %s is sent once', async (keys, expected) => {
  const { sent, field, user } = setup(MonthInput, '2026-03')
  await user.clear(field)
  await user.type(field, keys)
  expect([field.value, sent]).toEqual([expected[0], expected])
})

test('a digit mended in the middle leaves the caret where it was', async () => {
  const { sent, field, user } = setup(DateInput, '2026-03-15')
  await user.click(field)
  field.setSelectionRange(7, 7)
  await user.keyboard('{Backspace}')
  expect([field.value, field.selectionStart]).toEqual(['2026-0-15', 6])
  await user.keyboard('4')
  expect([field.value, field.selectionStart]).toEqual(['2026-04-15', 7])
  expect(sent).toEqual(['2026-04-15'])
})

test('a time is sent once it is one', async () => {
  const { sent, user } = setup(DateTimeInput, '2026-03-15T08:00')
  const time = screen.getByPlaceholderText<HTMLInputElement>('HH:MM')
  await user.clear(time)
  await user.type(time, '2460')
  await user.tab()
  expect([time.validity.valid, sent]).toEqual([false, []])
  await user.clear(time)
  await user.type(time, '1745')
  expect(sent).toEqual(['2026-03-15T17:45'])
})

test('a password is shown on demand, and is the same from an Arabic keyboard', async () => {
  const user = userEvent.setup()
  const onChange = vi.fn()
  render(<PasswordInput value="" onChange={onChange} testId="password" />)
  const field = screen.getByTestId<HTMLInputElement>('password')
  fireEvent.change(field, { target: { value: 'س١٢' } })
  expect(onChange).toHaveBeenCalledWith({ target: { value: 'س12' } })
  expect(field.type).toBe('password')
  await user.click(screen.getByRole('button', { name: 'show_password' }))
  expect(field.type).toBe('text')
  expect(screen.getByRole('button', { name: 'hide_password' })).toBeTruthy()
})
