import { PostgrestError } from '@supabase/supabase-js'
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { show } from '../../../tests/screen'
import { NotRead } from './NotRead'

test.each([
  ['42P01', 'relation "platform_invoices" does not exist', 'Run file 40'],
  ['PGRST202', 'Could not find the function', 'Run file 40'],
  ['57014', 'canceling statement due to statement timeout', 'The service isn’t answering. Try again in a moment'],
  ['XX000', 'out of luck', 'out of luck'],
])('only what the database lacks is asked for: %s', (code, message, told) => {
  const error = new PostgrestError({ code, message, details: '', hint: '' })
  show(<NotRead error={error} missing="Run file 40" testId="why" />)
  expect(screen.getByTestId('why').textContent).toBe(told === message ? told : told + message)
})
