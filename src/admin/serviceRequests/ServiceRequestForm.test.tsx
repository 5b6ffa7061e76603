import { screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { ServiceRequestForm } from './ServiceRequestForm'

afterEach(() => vi.unstubAllGlobals())

/** Answers the requests one after the other, and gives what was sent. */
function answerWith(...answers: [status: number, body: object][]) {
  const sent: unknown[] = []
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    sent.push(JSON.parse(String(body)))
    const [status, answer] = answers[sent.length - 1]
    return new Response(JSON.stringify(answer), { status, headers: { 'content-type': 'application/json' } })
  })
  return sent
}

test('what is too short isn’t sent, and what wasn’t stored stays in the form', async () => {
  const sent = answerWith(
    [404, { code: 'PGRST205', message: 'Could not find the table' }],
    [400, { code: 'XX000', message: 'new row for relation: out of order' }],
    [201, { id: 'a', kind: 'change', title: 'Tickets', form: { goal: ' Less paper ' } }],
  )
  const onSent = vi.fn()
  show(<ServiceRequestForm prefill={{ kind: 'change', title: '  ab ' }} company="Rawabi" onSent={onSent} />)
  type('service-request-goal', 'abcd')
  click('service-request-save')
  expect(screen.getByRole('alert').textContent).toBe('Write a short title (3+ characters).')
  type('service-request-title', ' Tickets ')
  click('service-request-save')
  expect(screen.getByRole('alert').textContent).toBe('Explain the goal, even in one sentence.')
  type('service-request-goal', ' Less paper ')
  expect(sent).toEqual([])

  click('service-request-save')
  expect((await screen.findByRole('alert')).textContent).toContain('through WhatsApp now')
  click('service-request-save')
  expect(await screen.findByText('new row for relation: out of order')).toBeTruthy()
  expect(field('service-request-title').value).toBe(' Tickets ')
  expect(onSent).not.toHaveBeenCalled()

  click('service-request-save')
  await screen.findByTestId('service-request-received')
  expect(onSent).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 'a' }))
  // The same request, however often it is sent.
  expect(sent[2]).toEqual(sent[1])
  expect(sent[2]).toEqual({
    id: expect.any(String),
    kind: 'change',
    title: 'Tickets',
    priority: 'normal',
    contact_pref: 'whatsapp',
    form: {
      sector: '',
      goal: ' Less paper ',
      audience: '',
      how: '',
      serves: '',
      example: '',
      needed_by: '',
      contact_value: '',
    },
  })
  click('service-request-another')
  expect(field('service-request-title').value).toBe('')
  expect(field('service-request-kind').value).toBe('new_service')
})
