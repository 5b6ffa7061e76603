import { render, screen, within } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { Box } from 'lucide-react'
import type { ReactElement } from 'react'
import { expect, test, vi } from 'vitest'
import { AlertList } from './AlertList'
import { BarChart } from './BarChart'
import { BarList } from './BarList'
import { Funnel } from './Funnel'
import { Gauge } from './Gauge'
import { InsightsPanel } from './InsightsPanel'
import { KpiGrid, type KpiItem } from './KpiGrid'
import { LineChart } from './LineChart'
import { DeltaChip, MiniSparkline } from './trend'

const markup = (element: ReactElement) => render(element).container

test('a figure opens the records behind it, unless it has an action of its own', async () => {
  const user = userEvent.setup()
  const onClick = vi.fn()
  const opened: unknown[] = []
  const detail: KpiItem['detail'] = {
    title: 'Late',
    cols: [{ key: 'number', label: 'Number' }],
    rows: [{ number: 'A' }, { number: 'B' }, { number: 'C' }],
    onRow: row => opened.push(row),
  }
  const item = { icon: Box, label: 'Late', value: 3 }
  render(<KpiGrid items={[{ ...item, id: 'own', onClick, detail }, item, { ...item, detail }]} />)
  await user.click(screen.getByTestId('dash-kpi-own'))
  expect(onClick).toHaveBeenCalledOnce()
  expect(screen.queryByRole('dialog')).toBeNull()
  expect(screen.getByTestId('dash-kpi-1').tagName).toBe('DIV')

  await user.click(screen.getByTestId('dash-kpi-2'))
  const dialog = within(screen.getByRole('dialog', { name: 'Late (3)' }))
  await user.click(dialog.getAllByTestId('kpi-detail-open')[1])
  expect(screen.queryByRole('dialog')).toBeNull()
  expect(opened).toEqual([{ number: 'B' }])
})

test.each([
  [12, true, '▲ 12%', 'good'],
  [12, false, '▲ 12%', 'bad'],
  [-5, false, '▼ 5%', 'good'],
  [-5, true, '▼ 5%', 'bad'],
  [0, true, undefined, undefined],
  [null, true, undefined, undefined],
])('a change of %s with goodUp %s', (pct, goodUp, text, look) => {
  const chip = markup(<DeltaChip pct={pct} goodUp={goodUp} />).firstElementChild
  expect(chip?.textContent).toBe(text)
  expect(chip && (chip.className.includes('rose') ? 'bad' : 'good')).toBe(look ?? null)
})

test.each([
  [[5, 5], '0,2 60,2'],
  [[-2, 4], '0,22 60,2'],
  [[0, 0], undefined],
  [[7], undefined],
])('the line of %j', (data, points) => {
  expect(
    markup(<MiniSparkline data={data} />)
      .querySelector('polyline')
      ?.getAttribute('points'),
  ).toBe(points)
})

const months = (...values: number[]) => values.map((value, at) => ({ key: `2026-0${at + 1}`, value }))

test('the last month is always named', () => {
  const named = (count: number) => {
    const chart = markup(<LineChart series={months(...Array(count).fill(1))} empty="" />)
    return [...chart.querySelectorAll('[aria-hidden] span')].map(({ textContent }) => textContent)
  }
  expect(named(5)).toEqual(['يناير', 'مارس', 'مايو'])
  expect(named(4)).toEqual(['فبراير', 'أبريل'])
})

test('the year before begins with its first sale', () => {
  const chart = markup(<LineChart series={months(1, 2, 4)} prev={months(0, 0, 4)} />)
  expect(chart.querySelector('[stroke-dasharray]')?.getAttribute('points')).toBe('294,16')
})

test('bars stand in proportion, and a month without sales has none', () => {
  const bars = markup(<BarChart series={months(0, 0.01, 5)} empty="" />).querySelectorAll('rect')
  expect([...bars].map(bar => Number(bar.getAttribute('height')))).toEqual([0, 2, 88])
})

test('a loss hangs as far below the line as it is high', () => {
  const bars = markup(<BarChart series={months(-60, 20)} empty="" />).querySelectorAll('rect')
  const edges = [...bars].map(bar => [Number(bar.getAttribute('y')), Number(bar.getAttribute('height'))])
  expect(edges).toEqual([
    [30, 66],
    [8, 22],
  ])
})

test.each([
  [{ value: 130 }, '100%', 'good'],
  [{ value: 30 }, '30%', 'bad'],
  [{ value: 30, goodBelow: 40 }, '30%', 'good'],
  [{ value: 'x' }, '0%', undefined],
])('a gauge of %j', (props, text, look) => {
  const gauge = markup(<Gauge label="" {...props} />)
  expect(gauge.querySelector('text')?.textContent).toBe(text)
  const arc = gauge.querySelectorAll('path')[1]?.getAttribute('stroke')
  expect(arc && (arc === '#E11D48' ? 'bad' : 'good')).toBe(look)
})

test('the smallest stage of a funnel can still be seen', () => {
  const funnel = markup(
    <Funnel
      stages={[
        { name: 'a', value: 100 },
        { name: 'b', value: 3 },
      ]}
      empty=""
    />,
  )
  expect([...funnel.querySelectorAll<HTMLElement>('[style]')].map(({ style }) => style.width)).toEqual(['100%', '12%'])
})

test('nothing to draw is said in words', () => {
  render(
    <>
      <AlertList items={[[0, 'late', () => {}]]} empty="no alerts" />
      <LineChart series={months(5)} empty="one month is no line" />
      <BarChart series={months(0, 0)} empty="no sales" />
    </>,
  )
  for (const text of ['no alerts', 'one month is no line', 'no sales']) expect(screen.getByText(text)).toBeTruthy()
})

test('an unknown tone is only information', () => {
  render(<InsightsPanel title="" empty="" items={[{ id: 'x', tone: 'loud', text: 'text' }]} />)
  expect(screen.getByTestId('insight-x').textContent).toBe('itext')
})

test('a row that says more than its figure stands there also while that is 0', () => {
  const store = { name: 'Shop', value: 0 }
  expect(markup(<BarList rows={[store]} empty="Nothing" />).textContent).toBe('Nothing')
  expect(markup(<BarList rows={[{ ...store, sub: 'of 3' }]} empty="Nothing" />).textContent).toBe('Shop0of 3')
})

test('two records of one name are two rows, also when one of them goes', () => {
  const [soap, cup, other] = [
    { name: 'Soap', value: 9 },
    { name: 'Cup', value: 5 },
    { name: 'Cup', value: 2 },
  ]
  const { container, rerender } = render(<BarList rows={[soap, cup, other]} />)
  rerender(<BarList rows={[cup]} />)
  expect(container.querySelectorAll('li')).toHaveLength(1)
})
