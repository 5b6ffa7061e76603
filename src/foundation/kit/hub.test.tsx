import { act, screen } from '@testing-library/react'
import { Box } from 'lucide-react'
import { expect, test } from 'vitest'
import { click, show } from '../../../tests/screen'
import type { ViewKey } from '../access/views'
import { moduleTexts } from '../text/moduleTexts'
import { type Workspace, WorkspaceContext } from '../workspace'
import { ModuleHub } from './hub'
import { setNavHint } from './navHints'

const text = moduleTexts({
  work: ['العمل', 'Work'],
  plan: ['الخطة', 'Plan'],
  jobs: ['المهام', 'Jobs'],
  pay: ['الأجور', 'Pay'],
})

const Jobs = () => <p>the jobs</p>
const Pay = () => <p>the pay</p>

const open = (views: ViewKey[]) =>
  show(
    <WorkspaceContext value={{ access: { views } } as Workspace}>
      <ModuleHub
        view="projects"
        testId="hub"
        icon={Box}
        title="Projects"
        text={text}
        groups={[{ key: 'work', label: 'work' }]}
        tabs={[
          { key: 'plan', group: 'work', label: 'plan' },
          { key: 'jobs', group: 'work', label: 'jobs', Screen: Jobs },
          { key: 'pay', group: 'work', label: 'pay', views: ['hr'], Screen: Pay },
        ]}
      />
    </WorkspaceContext>,
  )
const tabs = () => screen.queryAllByRole('tab').map(({ textContent }) => textContent)

test('a hub opens at its first screen and offers those that are built', () => {
  open(['projects', 'hr'])
  expect(tabs()).toEqual(['Jobs', 'Pay'])
  expect(screen.getByText('the jobs')).toBeTruthy()
  click('hub-tab-pay')
  expect(screen.getByText('the pay')).toBeTruthy()
})

test('a link to a tab that is not built says so at its place', () => {
  setNavHint('projects', { tab: 'plan' })
  open(['projects', 'hr'])
  expect(screen.getByTestId('coming-plan').textContent).toBe('PlanComing soon')
  expect(tabs()).toEqual(['Jobs', 'Pay'])
})

test('no link opens a tab without the right to it', () => {
  open(['projects'])
  act(() => setNavHint('projects', { tab: 'pay' }))
  expect(screen.getByText('the jobs')).toBeTruthy()
})
