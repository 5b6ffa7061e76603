import { screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { field, show } from '../../../tests/screen'
import { AmountInput } from './AmountInput'

interface PriceProps {
  start: string
  onSent: (text: string) => void
  pattern?: string
}

function Price({ start, onSent, pattern }: PriceProps) {
  const [value, setValue] = useState(start)
  const enter = (text: string) => {
    onSent(text)
    setValue(text)
  }
  return (
    <>
      <AmountInput data-testid="price" pattern={pattern} value={value} onText={enter} />
      <button type="button" onClick={() => setValue('2500')}>
        All
      </button>
    </>
  )
}

function setup(start: string) {
  const sent: string[] = []
  show(<Price start={start} onSent={text => sent.push(text)} />)
  return { sent, user: userEvent.setup({ delay: null }) }
}

const state = () => [field('price').value, field('price').validity.valid]

test.each([
  ['a copied amount', '1,234.50', '1234.50', '1,234.50', true],
  ['Arabic digits', '٣٫٥', '3.5', '3.5', true],
  ['no minus where it has no meaning', '-5 SAR', '5', '5', true],
  ['a comma for the decimals', '1500,75', '1500,75', '1500,75', false],
  ['a sum to work out', '1500*2', '1500*2', '1500*2', false],
  ['an amount less another', '1500-2', '1500-2', '1500-2', false],
  ['the beginning of a number', '.', '.', '.', false],
])('%s', async (_, typed, text, shown, valid) => {
  const { sent, user } = setup('7')
  await user.click(field('price'))
  await user.keyboard(typed)
  expect(sent.at(-1)).toBe(text)
  await user.tab()
  expect(state()).toEqual([shown, valid])
})

test('an amount is grouped once it is left, and plain while it is changed', async () => {
  const { sent, user } = setup('1234567.5')
  expect(field('price').value).toBe('1,234,567.5')
  await user.tab()
  expect(field('price').value).toBe('1234567.5')
  await user.keyboard('{End}0')
  expect(sent).toEqual(['1234567.50'])
  await user.click(screen.getByRole('button'))
  expect(state()).toEqual(['2,500', true])
})

test.each([
  ['1,500.5', true],
  ['0', false],
  ['1.505', false],
])('%s under a pattern, before the field is left', async (typed, valid) => {
  show(<Price start="" onSent={() => {}} pattern="0*[1-9]\d*(\.\d{1,2})?" />)
  const user = userEvent.setup({ delay: null })
  await user.click(field('price'))
  await user.keyboard(typed)
  expect(state()).toEqual([typed, valid])
})
