import { expect, test } from 'vitest'
import { namesApart } from '../foundation/records/namesakes'
import { calendarDays, calendarItems, calendarStep, itemsOnDay } from './calendar/calendarDays'
import { campaignMetrics, campaignsSummary, warningsOf } from './campaigns/campaignMetrics'
import { campaignIssues, campaignMoveRefusal } from './campaigns/campaignRules'
import { channelName, channelsOf, MARKETING_CHANNELS } from './channels/channels'
import { assetFault, contentFault, openWorkload, publishedAt } from './content/records'
import { marketingDashboardFigures } from './dashboard/marketingDashboardFigures'
import type { CampaignSums } from './jsonColumns'
import { planProgress } from './plans/planProgress'

const campaign = (values: Partial<CampaignSums> = {}): CampaignSums => ({
  ...{ id: 'a', name: 'A', status: 'active', channel: 'sms', plan_id: null, budget: 1000, approved_budget: null },
  ...{ start_date: '2026-10-01', end_date: '2026-10-10', spent: 0, total: 0 },
  ...{ ref: null, leads: 0, qualified: 0, won: 0, won_value: 0, late_tasks: 0 },
  ...values,
})
const TODAY = '2026-10-02'

test.each<[string, Partial<CampaignSums>, string | null]>([
  ['half of the money after two of ten days', { spent: 500 }, 'overspending'],
  ['a little more than the days allow for', { spent: 240 }, null],
  ['more than the whole budget', { spent: 1000.01 }, 'over_budget'],
  ['the same once it has ended', { spent: 1000.01, status: 'completed' }, 'over_budget'],
  ['half of the money, paused', { spent: 500, status: 'paused' }, null],
  ['money without a budget', { spent: 500, budget: 0 }, null],
  ['money before the first day', { spent: 51, start_date: '2026-10-05' }, 'overspending'],
])('%s is flagged as %s', (_, values, flag) => {
  expect(campaignMetrics(campaign(values), TODAY).paceFlag).toBe(flag)
})

test('what can’t be worked out is no zero', () => {
  expect(campaignMetrics(campaign(), TODAY)).toMatchObject({ cpl: null, roi: null, usedPct: 0 })
  const spent = campaign({ spent: 100, status: 'completed' })
  expect(campaignMetrics(spent, TODAY)).toMatchObject({ cpl: null, roi: -100, endedNoLeads: true })
})

test('a campaign that ended over its budget and without leads says both', () => {
  const ended = campaign({ spent: 1000.01, status: 'completed' })
  expect(warningsOf(campaignMetrics(ended, TODAY))).toEqual(['over_budget', 'no_leads'])
})

test('channels stand by their return, those without spend last', () => {
  const { channels, cac } = campaignsSummary(
    [
      campaign({ channel: 'print' }),
      campaign({ channel: 'sms', spent: 100, won: 1, leads: 2, won_value: 150 }),
      campaign({ channel: 'email', spent: 50, won: 1, leads: 1, won_value: 200 }),
      campaign({ channel: 'sms', spent: 50.005, leads: 1 }),
    ],
    TODAY,
  )
  expect(channels.map(({ channel, spent, roi }) => [channel, spent, roi])).toEqual([
    ['email', 50, 300],
    ['sms', 150.01, 0],
    ['print', 0, null],
  ])
  expect(cac).toBe(100.01)
})

test('the dashboard warns by what was approved, and looks a week or two ahead', () => {
  const figures = {
    campaigns: [
      campaign({ id: 'over', approved_budget: 400, total: 500, end_date: '2026-10-09', late_tasks: 2 }),
      campaign({ id: 'later', end_date: '2026-10-10' }),
      campaign({ id: 'soon', status: 'scheduled', start_date: '2026-10-16', channel: 'print' }),
      campaign({ id: 'not yet', status: 'scheduled', start_date: '2026-10-17' }),
      campaign({ id: 'gone', status: 'cancelled', budget: 9, total: 10 }),
    ],
    unattributed: 3,
    pending_plans: [],
  }
  const idsOf = (campaigns: { id: string }[]) => campaigns.map(({ id }) => id)
  const all = marketingDashboardFigures(figures, { campaignId: '', channel: '', today: TODAY })
  expect([all.overBudget, all.endingSoon, all.startingSoon].map(idsOf)).toEqual([['over'], ['over'], ['soon']])
  expect(all).toMatchObject({ held: 3400, overdueTasks: 2, unattributed: 3, qualRate: null })
  const one = marketingDashboardFigures(figures, { campaignId: '', channel: 'print', today: TODAY })
  expect(one).toMatchObject({ overBudget: [], held: 1000, overdueTasks: 0, unattributed: 3 })
})

test('a plan is measured by its campaigns, but for what was cancelled', () => {
  const plan = { id: 'p', budget: 50_000 }
  const objective = (id: string, metric: 'revenue' | 'manual' | 'leads', target = 10_000) => ({
    ...{ id, metric, target, plan_id: 'p', actual_manual: null },
  })
  const of = (values: Partial<CampaignSums>) => campaign({ plan_id: 'p', budget: 30_000, ...values })
  const campaigns = [of({ won_value: 2500.5, leads: 4 }), of({}), of({ status: 'cancelled' }), of({ plan_id: null })]
  const progress = planProgress(
    plan,
    [objective('a', 'revenue'), objective('b', 'manual'), objective('c', 'leads', 0)],
    campaigns,
  )
  expect(progress).toMatchObject({ allocated: 60_000, overAllocated: true })
  expect(progress.rows).toEqual([
    { id: 'a', actual: 2500.5, pct: 25 },
    { id: 'b', actual: null, pct: null },
    { id: 'c', actual: 4, pct: null },
  ])
})

test.each([
  [{}, ['name', 'channel']],
  [{ name: 'A', channel: 'sms', budget: -1, start_date: '2026-02-01', end_date: '2026-01-01' }, ['budget', 'dates']],
  [{ name: 'A', channel: 'sms', goal_leads: 'abc' }, ['goal']],
  [{ name: 'A', channel: 'sms', goal_leads: '' }, []],
])('the form %o has the faults %o', (values, faults) => {
  expect(campaignIssues(values, ['sms'])).toEqual(faults)
})

test('a campaign moves once it has what the next step needs', () => {
  const moved = { ...campaign(), cancel_reason: ' ' }
  expect(campaignMoveRefusal({ ...moved, status: 'planning', budget: 0 }, 'budget_review')).toBe('budget_required')
  expect(campaignMoveRefusal({ ...moved, status: 'budget_review', end_date: null }, 'approval')).toBe('dates_required')
  expect(campaignMoveRefusal({ ...moved, status: 'approval' }, 'scheduled')).toBe('approved_budget_required')
  expect(campaignMoveRefusal(moved, 'cancelled')).toBe('cancel_reason_required')
  expect(campaignMoveRefusal(moved, 'archived')).toBe('transition_not_allowed')
  expect(campaignMoveRefusal(moved, 'paused')).toBeNull()
})

test('a page of the calendar begins on a Sunday, and months are turned over the year', () => {
  const month = calendarDays('2026-10-15', 'month')
  expect([month.length, month[0], month[41]]).toEqual([42, '2026-09-27', '2026-11-07'])
  expect(calendarDays('2026-10-04', 'week')).toHaveLength(7)
  expect(calendarDays('2026-10-04', 'week')[0]).toBe('2026-10-04')
  expect(calendarStep('2026-03-31', 'month', -1)).toBe('2026-02-01')
  expect(calendarStep('2026-01-10', 'month', -1)).toBe('2025-12-01')
  expect(calendarStep('2026-12-30', 'week', 1)).toBe('2027-01-06')

  const items = calendarItems({
    campaigns: [{ id: 'c', name: 'Z', status: 'active', start_date: null, end_date: '2026-10-05' }],
    content: [{ id: 'p', title: 'A', status: 'draft', publish_date: '2026-10-05' }],
    tasks: [{ id: 't', title: 'B', status: 'todo', due_date: null }],
  })
  expect(itemsOnDay(items, '2026-10-05').map(({ id }) => id)).toEqual(['p', 'c'])
  expect(itemsOnDay(items, '2026-10-04')).toEqual([])
})

test('a company’s own channels take the place of the built-in ones, and old keys keep their names', () => {
  const own = { id: '1', tenant_id: '', created_at: '', key: 'tv', name_ar: 'تلفاز', name_en: 'TV', sort_no: 5 }
  const channels = channelsOf([{ ...own, kind: 'offline', active: false, created_by: null }])
  expect(channels.map(({ key }) => key)).toEqual(['tv'])
  expect(['tv', 'social', 'social_ads', 'x', null].map(key => channelName(channels, key, 'en'))).toEqual([
    'TV',
    'Social media',
    'Social media advertising',
    'x',
    '—',
  ])
  expect(channelsOf([])).toBe(MARKETING_CHANNELS)
})

test('what was published has a link, and the moment of the first time', () => {
  expect(contentFault({ status: 'published' })).toMatchObject({ en: 'Enter the post link to mark it published' })
  expect(contentFault({ status: 'draft', publish_url: 'x.com' })).toMatchObject({ en: expect.stringContaining('http') })
  expect(contentFault({ status: 'published', publish_url: 'HTTPS://x.com' })).toBeNull()
  const now = new Date('2026-10-02T10:00:00Z')
  expect(publishedAt('published', { published_at: 'before' }, now)).toBe('before')
  expect(publishedAt('published', undefined, now)).toBe(now.toISOString())
  expect(publishedAt('scheduled', { published_at: 'before' }, now)).toBeNull()

  expect([0.5, '', 1.5].map(version => assetFault({ version }) === null)).toEqual([false, false, true])
  const request = (assignee: string | null, status: 'new' | 'done' = 'new') => ({ assignee, status })
  expect(openWorkload([request('Sara'), request(null), request('Sara'), request('Ali', 'done')], 'Nobody')).toEqual([
    { name: 'Sara', value: 2 },
    { name: 'Nobody', value: 1 },
  ])
})

test('campaigns that share a name are told apart by their references', () => {
  const names = namesApart([
    { id: 'a', name: 'رمضان', mark: 'MC-0001' },
    { id: 'b', name: 'رمضان', mark: 'MC-0002' },
    { id: 'c', name: 'Launch', mark: 'MC-0003' },
    { id: 'd', name: 'رمضان', mark: null },
  ])
  expect([...names.values()]).toEqual(['رمضان · MC-0001', 'رمضان · MC-0002', 'Launch', 'رمضان'])
})
