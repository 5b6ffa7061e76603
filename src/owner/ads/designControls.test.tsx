import { fireEvent } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { field, show, type } from '../../../tests/screen'
import { RangeField, typedInRange } from './designControls'

test.each([
  ['beyond its end', '999', { min: -10, max: 110, step: 0.5 }, 110],
  ['between two steps of a share', '0.33', { min: 0.05, max: 1, step: 0.05 }, 0.35],
  ['between two halves', '3.3', { min: 1.5, max: 30, step: 0.5 }, 3.5],
  ['between two wide steps, which are only for the hand', '237', { min: 200, max: 480, step: 10 }, 237],
  ['in Arabic digits', '٤٥', { min: -180, max: 180 }, 45],
  ['below zero', '-8.4', { min: -180, max: 180 }, -8],
  ['no number', 'abc', { min: 0, max: 10 }, null],
  ['nothing', ' ', { min: 0, max: 10 }, null],
])('a typed number %s', (_, text, range, expected) => {
  expect(typedInRange(text, range)).toBe(expected)
})

test('a number counts once it is typed to its end, and the slider takes its place', () => {
  const onChange = vi.fn()
  show(<RangeField value={300} min={200} max={480} step={10} onChange={onChange} testId="width" />)
  type('width-num', '4')
  type('width-num', '45')
  expect(onChange).not.toHaveBeenCalled()
  type('width', '310')
  fireEvent.blur(field('width-num'))
  type('width-num', '450')
  fireEvent.keyDown(field('width-num'), { key: 'Enter' })
  expect(onChange.mock.calls).toEqual([[310], [450]])
  expect(field('width-num').value).toBe('300')
})
