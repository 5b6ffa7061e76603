/*
 * Checks the element editor through its stage: dragging, keys, order and the limit on the number
 * of elements. `Host` owns the list as a real parent would and copies it into a shared variable on
 * every render, so the tests compare positions and order as data instead of reading styles.
 */
import { act, fireEvent, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { AdCanvas } from '../../foundation/ads/AdCanvas'
import type { AdElement, AdTextElement } from '../../foundation/ads/design'
import { newTextElement } from '../../foundation/ads/starters'
import { onToast } from '../../foundation/kit/notices/toasts'
import { DesignElementEditor } from './DesignElementEditor'

// The spies sit on `HTMLElement.prototype`, which all tests share, so they must not outlive their
// test.
afterEach(() => vi.restoreAllMocks())

let els: AdElement[]

function Host({ start, limit }: { start: AdElement[]; limit?: number }) {
  const [current, setEls] = useState(start)
  els = current
  return (
    <DesignElementEditor
      els={current}
      setEls={setEls}
      limit={limit}
      renderStage={stage => <AdCanvas design={{ els: current }} {...stage} />}
    />
  )
}

/**
 * The id is also the text in both languages; `place` comes last and overrides the default
 * position.
 */
const text = (id: string, place: Partial<AdTextElement> = {}) => ({
  ...newTextElement({ ar: id, en: id }),
  id,
  ...place,
})
const places = () => els.map(({ id, x, y }) => [id, x, y])

test('an element follows the pointer from where it was, however often it moves, and no further than the edge', () => {
  // The simulated DOM has no layout, so a size is supplied: 3 pixels across or 1 pixel down make
  // one percent.
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(300)
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(100)
  show(<Host start={[text('a'), text('b', { x: 115 })]} />, 'ar')
  const pointer = (name: 'Down' | 'Move' | 'Up', target: Element | Window, x: number, y: number) =>
    fireEvent[`pointer${name}`](target, { clientX: x, clientY: y })

  pointer('Down', field('el-a'), 10, 10)
  for (let x = 11; x <= 40; x++) pointer('Move', window, x, 10 + x / 10)
  // Moved 30 of 300 pixels across and 25 of 100 down since the press: 50 + 10 = 60 and 50 + 25 =
  // 75. Adding up the distance from the start on each of the many moves would overshoot.
  pointer('Move', window, 40, 35)
  pointer('Up', window, 40, 35)
  // Comes after the release and must change nothing.
  pointer('Move', window, 200, 200)
  expect(places()[0]).toEqual(['a', 60, 75])

  pointer('Down', field('el-b'), 0, 0)
  pointer('Move', window, 1, 0)
  // Starting at 115, a move of one pixel already brings it back to the limit of 110.
  expect(places()[1]).toEqual(['b', 110, 50])
  // Pressing the bare stage clears the selection, and the delete button goes with it.
  fireEvent.pointerDown(field('ed-stage'))
  expect(screen.queryByTestId('ed-del')).toBeNull()
})

test('keys reach each element, move it and take it away, and leave it alone while something is typed', () => {
  show(<Host start={[text('a'), text('b')]} />)
  act(() => field('el-b').focus())
  for (const [key, shiftKey] of [
    ['ArrowRight', true],
    ['ArrowUp', false],
  ] as const) {
    fireEvent.keyDown(field('el-b'), { key, shiftKey })
  }
  // With Shift an arrow moves by 5, without it by 0.5.
  expect(places()).toEqual([
    ['a', 50, 50],
    ['b', 55, 49.5],
  ])
  // Neither key may reach the element; the unchanged 55 and 49.5 below prove it. The copy lies 4
  // further on both axes.
  fireEvent.keyDown(field('ed-text-en'), { key: 'Backspace' })
  fireEvent.keyDown(field('ed-width-num'), { key: 'ArrowLeft' })
  click('ed-dup')
  expect(places().map(([, x, y]) => [x, y])).toEqual([
    [50, 50],
    [55, 49.5],
    [59, 53.5],
  ])
  fireEvent.keyDown(field('ed-dup'), { key: 'Delete' })
  expect(places()).toHaveLength(2)
  // The next key still has somebody who hears it.
  expect(document.activeElement?.contains(field('ed-stage'))).toBe(true)
})

test('an element changes its place among the others, and no more of them come than the design can hold', () => {
  const toasts: string[] = []
  const stop = onToast(({ message }) => toasts.push(message))
  show(<Host start={[text('a'), text('b')]} limit={3} />)
  fireEvent.pointerDown(field('el-a'))
  // Already the lowest, so nothing changes; likewise the second `ed-forward` finds it on top.
  click('ed-back')
  expect(els.map(({ id }) => id)).toEqual(['a', 'b'])
  click('ed-forward')
  click('ed-forward')
  expect(els.map(({ id }) => id)).toEqual(['b', 'a'])

  type('ed-add-shape', 'circle')
  expect(els[2]).toMatchObject({ t: 'shape', shape: 'circle' })
  // The select returns to its empty choice, so the same shape can be picked again.
  expect(field('ed-add-shape').value).toBe('')
  // The list is full at three, so each of these clicks gives a message and no element.
  for (const add of ['ed-add-text', 'ed-sticker-new', 'ed-dup']) click(add)
  expect(els).toHaveLength(3)
  expect(toasts).toEqual(Array(3).fill('Maximum 3 elements'))
  stop()
})
