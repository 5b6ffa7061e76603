import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { BrandLogo, BrandWordmark } from './brand'

test('two wordmarks on one page keep their own colours', () => {
  render(
    <>
      <BrandWordmark height={28} sub="ERP" />
      <BrandWordmark tone="dark" />
    </>,
  )
  const marks = screen.getAllByRole('img')
  expect(marks.map(mark => [mark.ariaLabel, mark.getAttribute('width')])).toEqual([
    ['NAVO ERP', '64'],
    ['NAVO ERP v3', '128'],
  ])
  const gradients = marks.map(mark => mark.querySelector('linearGradient')?.id)
  const fills = marks.map(mark => mark.querySelector('text')?.getAttribute('fill'))
  expect(new Set(gradients).size).toBe(2)
  expect(fills).toEqual(gradients.map(id => `url(#${id})`))
})

test('the logo runs from the image to the name on an Arabic page too', () => {
  render(
    <div dir="rtl">
      <BrandLogo testId="logo" />
    </div>,
  )
  const logo = screen.getByTestId('logo')
  expect([logo.dir, ...[...logo.children].map(({ tagName }) => tagName)]).toEqual(['ltr', 'IMG', 'svg'])
})
