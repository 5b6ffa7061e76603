import { screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { show } from '../../tests/screen'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { HelpBubble } from './HelpBubble'

test('Escape closes the help first, and the dialog around it after that', async () => {
  const onClose = vi.fn()
  show(
    <Modal open title="Step" onClose={onClose}>
      <HelpBubble n={1} ar="اطلب الرمز" en="Ask for the code" />
    </Modal>,
  )
  await userEvent.click(screen.getByTestId('bubble-1'))
  screen.getByRole('tooltip')
  await userEvent.keyboard('{Escape}')
  expect(screen.queryByRole('tooltip')).toBeNull()
  expect(onClose).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledOnce()
})
