import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { emptyFxState, type FxFormState } from './currency'
import { FxBox } from './FxBox'

const rate = (rate_date: string, amount: number) => ({
  currency_code: 'USD',
  functional_currency_code: 'SAR',
  rate: amount,
  rate_date,
  source: 'bank',
})

interface FormProps {
  rates: ReturnType<typeof rate>[]
  date: string
  onState: (state: FxFormState) => void
}

/** The box in a form that keeps its state. */
function Form({ rates, date, onState }: FormProps) {
  const [fx, setFx] = useState(emptyFxState)
  onState(fx)
  return <FxBox fx={fx} setFx={setFx} enabled rates={rates} docDate={date} total={100} vat={15} />
}

function setup(rates = [rate('2026-03-01', 3.76), rate('2026-01-10', 3.75)]) {
  const states: FxFormState[] = []
  const form = (date: string) => <Form rates={rates} date={date} onState={state => states.push(state)} />
  const { rerender } = render(form('2026-02-15'))
  return {
    user: userEvent.setup(),
    field: (name: string) => screen.getByTestId<HTMLInputElement>(`fx-${name}`),
    get: () => states.at(-1),
    redate: (date: string) => rerender(form(date)),
  }
}

async function chooseDollars({ user, field }: ReturnType<typeof setup>) {
  await user.clear(field('currency'))
  await user.type(field('currency'), 'usd')
}

test('a foreign currency takes the rate that was known on the document date', async () => {
  const form = setup()
  expect(screen.queryByTestId('fx-rate')).toBeNull()
  await chooseDollars(form)
  expect([form.field('rate').value, form.field('rate-date').value]).toEqual(['3.75', '2026-01-10'])
  expect(form.field('functional-total').textContent).toContain('375.00 SAR')
  form.redate('2026-03-02')
  expect(form.field('rate').value).toBe('3.76')
})

test('a typed rate is read from an Arabic keyboard and stays until the currency changes', async () => {
  const form = setup()
  await chooseDollars(form)
  await form.user.clear(form.field('rate'))
  await form.user.type(form.field('rate'), '٣٫٨')
  expect(form.get()).toMatchObject({ rate: '3.8', source: 'manual' })
  form.redate('2026-03-02')
  expect(form.field('rate').value).toBe('3.8')

  await form.user.click(form.field('save-rate'))
  await chooseDollars(form)
  expect(form.get()).toMatchObject({ currency: 'USD', rate: '3.76', saveRate: true })
})

test('a rate far from the last known one is asked about, and counts for the document’s day', async () => {
  const form = setup()
  await chooseDollars(form)
  const typeRate = async (rate: string) => {
    await form.user.clear(form.field('rate'))
    await form.user.type(form.field('rate'), rate)
  }
  await typeRate('37.5')
  expect(form.field('rate-date').value).toBe('2026-02-15')
  expect(form.field('rate-sure').checkValidity()).toBe(false)
  await form.user.click(form.field('rate-sure'))
  expect(form.field('rate-sure').checkValidity()).toBe(true)

  await typeRate('33.7')
  expect(form.field('rate-sure').checkValidity()).toBe(false)
  await typeRate('3.4')
  expect(screen.queryByTestId('fx-rate-far')).toBeNull()
})

test('without a complete rate there is no equivalent', async () => {
  const form = setup([])
  await chooseDollars(form)
  expect(form.field('functional-total').textContent).toBe('—')
  expect(form.field('rate-date').value).toBe('2026-02-15')
})
