/*
 * Drives the field by keys and clicks inside a real dialog, since both listen to Escape. `Form`
 * keeps the text, as the field shows what its caller holds.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { Modal } from '../kit/dialogs/Modal'
import { SuggestInput } from './SuggestInput'

const FRUIT = [
  { value: 'A1', label: 'Apple' },
  { value: 'A2', label: 'Apricot' },
]
/**
 * Kept outside the component, so that it stays the same function between renderings. It answers at
 * once, and an empty text finds both.
 */
const suggest = (text: string) => FRUIT.filter(({ label }) => label.toLowerCase().includes(text))

function Form({ takesFirst, onClose = () => {} }: { takesFirst?: boolean; onClose?: () => void }) {
  const [text, setText] = useState('')
  return (
    <Modal open title="Fruit" onClose={onClose}>
      <SuggestInput aria-label="Fruit" value={text} onText={setText} {...{ suggest, takesFirst }} />
    </Modal>
  )
}

// Nothing is active after typing, unless the first is taken: two steps down go from -1 over 0 to
// 1, which is "A2", and one step up goes round to the last.
test.each([
  ['any text is taken as it is', false, 'ap{Enter}', 'ap'],
  ['arrows choose', false, 'ap{ArrowDown}{ArrowDown}{Enter}', 'A2'],
  ['also upwards', false, 'ap{ArrowUp}{Enter}', 'A2'],
  ['Enter takes the first of a search', true, 'ap{Enter}', 'A1'],
  ['but nothing where none was found', true, 'pear{Enter}', 'pear'],
  ['and nothing from a closed list', true, 'ap{Escape}{Enter}', 'ap'],
])('%s', async (_, takesFirst, keys, value) => {
  const onClose = vi.fn()
  render(<Form {...{ takesFirst, onClose }} />)
  const field = screen.getByRole<HTMLInputElement>('combobox')
  await userEvent.type(field, keys)
  expect(field.value).toBe(value)
  expect(field.getAttribute('aria-expanded')).toBe('false')
  expect(onClose).not.toHaveBeenCalled()
  // With the list closed, Escape is left to the dialog.
  await userEvent.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledOnce()
})

test('a click chooses, and the field keeps the focus', async () => {
  render(<Form />)
  const field = screen.getByRole<HTMLInputElement>('combobox')
  await userEvent.click(field)
  // The click before opened the list, because the field was empty.
  await userEvent.click(screen.getByRole('option', { name: /Apricot/ }))
  expect([field.value, document.activeElement]).toEqual(['A2', field])
})
