import { fireEvent, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { PopupMenu } from '../PopupMenu'
import { Modal } from './Modal'

/** A dialog with a second one inside; `onRow` opens another in its place. */
function Screen() {
  const [open, setOpen] = useState<'none' | 'list' | 'record'>('none')
  const [inner, setInner] = useState(false)
  return (
    <>
      <button type="button" onClick={() => setOpen('list')}>
        open
      </button>
      <Modal open={open === 'list'} onClose={() => setOpen('none')} title="List">
        <button type="button" onClick={() => setInner(true)}>
          ask
        </button>
        <button type="button" onClick={() => setOpen('record')}>
          show record
        </button>
        <Modal open={inner} onClose={() => setInner(false)} title="Question" />
      </Modal>
      <Modal open={open === 'record'} onClose={() => setOpen('none')} title="Record">
        {/* biome-ignore lint/a11y/noAutofocus: forms in dialogs do this */}
        <input autoFocus aria-label="name" />
      </Modal>
    </>
  )
}

const titles = () => screen.queryAllByRole('dialog').map(dialog => dialog.querySelector('h2')?.textContent)
const button = (name: string) => screen.getByRole('button', { name })
const focused = () => document.activeElement
const focusMoved = () => new Promise(done => setTimeout(done))

test('Escape closes the inner dialog first, and each gives the focus back', async () => {
  const user = userEvent.setup()
  render(<Screen />)
  await user.click(button('open'))
  await focusMoved()
  expect(focused()).toBe(screen.getByRole('dialog', { name: 'List' }))
  await user.click(button('ask'))
  expect(titles()).toEqual(['List', 'Question'])

  await user.keyboard('{Escape}')
  expect(titles()).toEqual(['List'])
  expect(focused()).toBe(button('ask'))
  await user.keyboard('{Escape}')
  expect(titles()).toEqual([])
  expect(focused()).toBe(button('open'))
})

test('a dialog that opened in place of another gives the focus back to what opened the first', async () => {
  const user = userEvent.setup()
  render(<Screen />)
  await user.click(button('open'))
  await user.click(button('show record'))
  await focusMoved()
  expect(focused()).toBe(screen.getByLabelText('name'))
  await user.keyboard('{Escape}')
  expect(focused()).toBe(button('open'))
})

test('the focus goes round inside the dialog', async () => {
  const user = userEvent.setup()
  render(<Screen />)
  await user.click(button('open'))
  await focusMoved()
  await user.tab({ shift: true })
  expect(focused()).toBe(button('show record'))
  await user.tab()
  expect(focused()).toBe(screen.getByTestId('modal-close'))
})

test('only a click that began beside the panel closes the dialog', async () => {
  const user = userEvent.setup()
  const onClose = vi.fn()
  const around = vi.fn()
  render(
    // biome-ignore lint/a11y/useKeyWithClickEvents: a row of a table, for example
    // biome-ignore lint/a11y/noStaticElementInteractions: a row of a table, for example
    <div onClick={around}>
      <Modal open onClose={onClose} title="Form">
        <p>text</p>
        <PopupMenu testId="more" label="More" />
      </Modal>
    </div>,
  )
  const text = screen.getByText('text')
  const backdrop = screen.getByRole('dialog').parentElement!
  await user.click(text)
  // Selecting text up to beyond the panel ends in a click on the backdrop.
  await user.pointer([{ keys: '[MouseLeft>]', target: text }, { target: backdrop }, { keys: '[/MouseLeft]' }])
  backdrop.click()
  // So does a click that leaves a menu.
  const toggle = (newState: string) =>
    fireEvent(screen.getByRole('dialog').querySelector('[popover]')!, Object.assign(new Event('toggle'), { newState }))
  toggle('open')
  await user.click(backdrop)
  expect(onClose).not.toHaveBeenCalled()
  toggle('closed')
  await user.click(backdrop)
  expect(onClose).toHaveBeenCalledOnce()
  expect(around).not.toHaveBeenCalled()
})

test('a dialog asks before it loses what was typed, whichever way it is closed', async () => {
  const user = userEvent.setup()
  const onClose = vi.fn()
  const confirm = vi.spyOn(window, 'confirm').mockReturnValue(false)
  render(
    <Modal open onClose={onClose} title="Item">
      <input type="search" aria-label="filter" />
      <form>
        <input aria-label="name" defaultValue="Tea" />
      </form>
    </Modal>,
  )
  await user.type(screen.getByLabelText('filter'), 'x')
  await user.type(screen.getByLabelText('name'), 's{Backspace}')
  await user.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledOnce()
  expect(confirm).not.toHaveBeenCalled()

  await user.type(screen.getByLabelText('name'), 's')
  await user.keyboard('{Escape}')
  await user.click(screen.getByTestId('modal-close'))
  await user.click(screen.getByRole('dialog').parentElement!)
  expect(confirm).toHaveBeenCalledTimes(3)
  expect(onClose).toHaveBeenCalledOnce()

  confirm.mockReturnValue(true)
  await user.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledTimes(2)
  confirm.mockRestore()
})

/** What is ordered by pressing alone. */
function Dishes() {
  const [count, setCount] = useState(0)
  return (
    <form>
      <input type="hidden" value={count} />
      <button type="button" onClick={() => setCount(count + 1)}>
        Tea
      </button>
    </form>
  )
}

test('a dialog asks before it loses what a screen reader only clicked', async () => {
  const confirm = vi.spyOn(window, 'confirm').mockReturnValue(false)
  render(
    <Modal open onClose={() => {}} title="Order">
      <Dishes />
    </Modal>,
  )
  screen.getByText('Tea').focus()
  fireEvent.click(screen.getByText('Tea'))
  await userEvent.keyboard('{Escape}')
  expect(confirm).toHaveBeenCalledOnce()
  confirm.mockRestore()
})

test('a dialog asks nothing for a code that its form proposed after it had opened', async () => {
  const onClose = vi.fn()
  const confirm = vi.spyOn(window, 'confirm').mockReturnValue(false)
  const dialog = (code: string) => (
    <Modal open onClose={onClose} title="Item">
      <form>
        <input aria-label="name" />
        <input aria-label="code" readOnly value={code} />
      </form>
    </Modal>
  )
  const { rerender } = render(dialog(''))
  screen.getByLabelText('name').focus()
  rerender(dialog('SKU-001'))
  // The browser's own buttons press nothing on the page.
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true)
  await userEvent.keyboard('{Escape}')
  expect(confirm).not.toHaveBeenCalled()
  expect(onClose).toHaveBeenCalledOnce()
  confirm.mockRestore()
})
