import { act, render } from '@testing-library/react'
import { useEffect } from 'react'
import { expect, test, vi } from 'vitest'
import { onNavHint, type ScreenHint, setNavHint, takeNavHint } from './navHints'
import { useNavHintTab } from './useNavHint'

test('a hint waits for its view and is read once', () => {
  setNavHint('sales', { tab: 'orders' })
  setNavHint('sales', { tab: 'recurring' })
  setNavHint('hr', {})
  expect(takeNavHint('sales')).toEqual({ tab: 'recurring' })
  expect(takeNavHint('sales')).toBeNull()
  expect(takeNavHint('hr')).toEqual({})
})

test('an open screen takes the hints for its own view until it closes', () => {
  const taken: ScreenHint[] = []
  const stop = onNavHint('requests', hint => taken.push(hint))
  setNavHint('sales', { tab: 'orders' })
  setNavHint('requests', { openId: 'r1' })
  expect(takeNavHint('requests')).toBeNull()
  stop()
  setNavHint('requests', { newType: true })
  expect(taken).toEqual([{ openId: 'r1' }])
  expect(takeNavHint('requests')).toEqual({ newType: true })
})

interface FormProps {
  asked: boolean
  onOpened: () => void
}

function Form({ asked, onOpened }: FormProps) {
  useEffect(() => {
    if (asked) onOpened()
  }, [asked, onOpened])
  return null
}

function Screen({ onOpened }: Pick<FormProps, 'onOpened'>) {
  const [tab, setTab] = useNavHintTab('projects', 'list', ['list', 'new'])
  const opened = () => {
    onOpened()
    setTab('list')
  }
  return <Form asked={tab === 'new'} onOpened={opened} />
}

test('a form that a link opened with its screen opens again by the same link', () => {
  const opened = vi.fn()
  setNavHint('projects', { tab: 'new' })
  render(<Screen onOpened={opened} />)
  expect(opened).toHaveBeenCalledTimes(1)
  act(() => setNavHint('projects', { tab: 'new' }))
  expect(opened).toHaveBeenCalledTimes(2)
})
