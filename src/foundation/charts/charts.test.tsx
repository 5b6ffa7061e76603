import { render, screen, within } from '@testing-library/react'
import { Bar, BarChart, Legend, Tooltip, XAxis } from 'recharts'
import { expect, test } from 'vitest'
import { giveChartsRoom } from '../../../tests/chartRoom'
import { show } from '../../../tests/screen'
import { BarChart as BarChartOfMonths } from '../dashboard/BarChart'
import { DashCard } from '../dashboard/DashCard'
import { SAR } from '../text/numbers'
import { ChartLegend } from './ChartLegend'
import { ChartTooltip } from './ChartTooltip'
import { LtrChart } from './LtrChart'
import { MoneyBars } from './MoneyBars'
import { Sparkline } from './Sparkline'

test.each([
  ['a rise is for the worse', [10, 20, 15], '0.0,13.0 42.0,0.0 84.0,6.5', '#e11d48'],
  ['a fall keeps its colour', [20, 10], '0.0,0.0 84.0,13.0', '#4A2FE0'],
  ['a flat line', [5, 5], '0.0,0.0 84.0,0.0', '#4A2FE0'],
  ['below 0', [-2, 2], '0.0,26.0 84.0,0.0', '#e11d48'],
])('the trend of %s', (_, data, points, colour) => {
  const line = render(<Sparkline data={data} />).container.querySelector('polyline')
  expect([line?.getAttribute('points'), line?.getAttribute('stroke')]).toEqual([points, colour])
})

test('one value has no trend', () => {
  expect(render(<Sparkline data={[7]} />).container.textContent).toBe('—')
})

test('a chart runs left to right on an Arabic page, and its explanations right to left', async () => {
  giveChartsRoom()
  show(
    <LtrChart>
      <BarChart
        data={[
          { month: 'يناير', sales: 1200 },
          { month: 'فبراير', sales: 900 },
        ]}
      >
        <XAxis dataKey="month" />
        <Tooltip content={ChartTooltip} defaultIndex={0} isAnimationActive={false} />
        <Legend content={ChartLegend} />
        <Bar dataKey="sales" name="المبيعات" fill="#4A2FE0" isAnimationActive={false} />
      </BarChart>
    </LtrChart>,
    'ar',
  )
  const amount = await screen.findByText(SAR(1200))
  expect(amount.closest('[dir=rtl]')?.textContent).toBe(`ينايرالمبيعات${SAR(1200)}`)
  expect(screen.getByRole('list').dir).toBe('rtl')
  expect(screen.getByTestId('ltr-chart').dir).toBe('ltr')
  const [first, second] = ['يناير', 'فبراير'].map(month =>
    Number(
      screen
        .getAllByText(month)
        .find(text => text.closest('svg'))
        ?.closest('text')
        ?.getAttribute('x'),
    ),
  )
  expect(first).toBeLessThan(second)
})

test('whoever doesn’t see a chart hears its title and its values', () => {
  show(
    <>
      <DashCard title="Sales">
        <BarChartOfMonths series={[{ key: '2026-01', value: 1200 }]} fmt={SAR} />
      </DashCard>
      <DashCard title="Cash">
        <MoneyBars
          periods={[{ label: 'May', amounts: [7, 5] }]}
          kinds={[
            { name: 'In', colour: 'green' },
            { name: 'Out', colour: 'red' },
          ]}
        />
      </DashCard>
    </>,
  )
  const said = (title: string) =>
    within(screen.getByRole('table', { name: title }))
      .getAllByRole('row')
      .map(row => row.textContent)
  expect(said('Sales')).toEqual([`Jan${SAR(1200)}`])
  expect(said('Cash')).toEqual(['InOut', `May${SAR(7)}${SAR(5)}`])
})
