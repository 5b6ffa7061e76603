import { act, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { Box } from 'lucide-react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useDirtyForm } from '../../forms/unsavedGuard'
import { ModuleWorkspace, type WorkspaceBranch } from './ModuleWorkspace'
import { setNavHint, takeNavHint } from './navHints'
import { useNavHintTab, useScrollToHintSection } from './useNavHint'

const TABS = ['overview', 'boms', 'orders', 'centers']

const tab = (key: string, badge?: number) => ({ key, label: key, badge })
const BRANCHES: WorkspaceBranch[] = [
  { key: 'main', label: 'main', tabs: [tab('overview'), tab('boms', 0), tab('orders', 3)] },
  { key: 'setup', label: 'setup', tabs: [tab('centers')] },
]

function Module({
  dirty = false,
  branches = BRANCHES,
  pilot,
}: {
  dirty?: boolean
  branches?: WorkspaceBranch[]
  pilot?: string
}) {
  const [open, setOpen] = useNavHintTab('factory', 'overview', TABS)
  useDirtyForm(dirty, 'Lose it?')
  return (
    <ModuleWorkspace testId="m" icon={Box} title="Factory" branches={branches} tab={open} onTab={setOpen} pilot={pilot}>
      <p data-testid="open">{open}</p>
    </ModuleWorkspace>
  )
}

function Settings() {
  useScrollToHintSection('settings')
  return ['company', 'tax'].map(section => <section key={section} data-sec={section} />)
}

const open = () => screen.getByTestId('open').textContent
const bars = () => screen.queryAllByRole('tablist').map(({ ariaLabel }) => ariaLabel)

beforeEach(() => void vi.useRealTimers())
afterEach(() => void vi.restoreAllMocks())

test.each([
  ['an allowed tab', 'orders', 'orders'],
  ['a tab that the module does not have', 'payroll', 'overview'],
])('a hint for %s', (_, hinted, expected) => {
  setNavHint('factory', { tab: hinted })
  render(<Module />)
  expect(open()).toBe(expected)
  expect(takeNavHint('factory')).toBeNull()

  act(() => setNavHint('factory', { tab: 'boms' }))
  act(() => setNavHint('factory', { tab: 'payroll' }))
  expect(open()).toBe('boms')
  expect(takeNavHint('factory')).toBeNull()
})

test('tabs stand in groups; a bar with one choice is left out', async () => {
  const user = userEvent.setup()
  const { rerender } = render(<Module />)
  expect(bars()).toEqual(['branches', 'main'])
  expect(screen.getByTestId('m-tab-orders').textContent).toBe('orders3')
  expect(screen.getByTestId('m-tab-boms').textContent).toBe('boms')
  await user.click(screen.getByTestId('m-branch-setup'))
  expect([open(), bars()]).toEqual(['centers', ['branches']])
  rerender(<Module branches={[BRANCHES[0]]} />)
  expect(bars()).toEqual(['main'])
  expect(screen.queryByRole('tab', { selected: true })).toBeNull()
})

test('the arrow keys move between tabs, Enter opens one', async () => {
  const user = userEvent.setup()
  render(<Module />)
  await user.click(screen.getByTestId('m-tab-overview'))
  await user.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}{ArrowLeft}{Enter}')
  expect(open()).toBe('orders')
})

test('another tab opens only when unsaved input may be lost', async () => {
  const user = userEvent.setup()
  const confirm = vi.spyOn(window, 'confirm').mockReturnValue(false)
  render(<Module dirty />)
  await user.click(screen.getByTestId('m-tab-orders'))
  expect(open()).toBe('overview')
  confirm.mockReturnValue(true)
  await user.click(screen.getByTestId('m-tab-orders'))
  expect(open()).toBe('orders')
})

test('only pilot modules say that they are', () => {
  const { rerender } = render(<Module pilot="ecom" />)
  expect(screen.queryByRole('note')).toBeNull()
  rerender(<Module pilot="clinic" />)
  expect(screen.getByRole('note').textContent).toMatch(/^تجريبي/)
})

test('a page of sections scrolls to the hinted one', () => {
  vi.useFakeTimers()
  const scrolled: (string | undefined)[] = []
  vi.spyOn(Element.prototype, 'scrollIntoView').mockImplementation(function (this: HTMLElement) {
    scrolled.push(this.dataset.sec)
  })
  setNavHint('settings', { tab: 'tax' })
  render(<Settings />)
  vi.advanceTimersByTime(80)
  act(() => setNavHint('settings', { tab: 'gone' }))
  act(() => setNavHint('settings', { tab: 'company' }))
  vi.advanceTimersByTime(80)
  expect(scrolled).toEqual(['tax', 'company'])
})
