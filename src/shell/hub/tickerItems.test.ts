/*
 * Feeds buildTickerItems with made-up news for one fixed day and compares what comes out. The
 * first test walks along the edges of the time windows and reduces the items to key and body; the
 * second looks at how a greeting card is worded.
 */
import { expect, test } from 'vitest'
import type { HubNews } from '../../foundation/collaboration/jsonColumns'
import { buildTickerItems } from './tickerItems'

const TODAY = '2026-10-20'
/**
 * Lists that a test leaves out stay empty. An item without a body still leaves the space after its
 * key, hence 'ann-always '.
 */
const told = (news: { [Kind in keyof HubNews]?: object[] }) =>
  buildTickerItems({ announcements: [], vacancies: [], milestones: [], ...news } as HubNews, TODAY, 'en').map(
    ({ key, body }) => `${key} ${body}`,
  )

test('news are those of these days', () => {
  // Created in January, so a vacancy is new only if published_at goes before created_at.
  const vacancy = { status: 'approved', department: 'IT', created_at: '2026-01-01T08:00:00Z' }
  const occasion = { kind: 'personal', person_name: 'Sara', created_at: '2026-01-01T08:00:00Z' }
  // Both ends of a window count. From the 6th to the 20th is 14 days and stays, from the 5th it is
  // 15 and goes; the 13th is 7 days ago, the 12th is 8, and tomorrow is -1.
  expect(
    told({
      announcements: [
        { id: 'always' },
        { id: 'off', active: false },
        { id: 'over', ends_on: '2026-10-19' },
        { id: 'to come', starts_on: '2026-10-21' },
      ],
      vacancies: [
        // Late in the evening of the 5th for the service, and the 6th already in Riyadh.
        { ...vacancy, id: 'new', published_at: '2026-10-05T22:00:00Z' },
        { ...vacancy, id: 'old', published_at: '2026-10-05T20:00:00Z' },
      ],
      milestones: [
        { ...occasion, id: 'week ago', event_date: '2026-10-13' },
        { ...occasion, id: 'before', event_date: '2026-10-12' },
        { ...occasion, id: 'tomorrow', event_date: '2026-10-21' },
        { ...occasion, id: 'opening', event_date: TODAY, kind: 'project' },
      ],
    }),
  ).toEqual(['ann-always ', 'job-new IT', 'ms-opening ', 'ms-week ago Sara'])
})

test('a greeting card is told in the language of the reader, and names the person once', () => {
  // The stored title is Arabic and holds the name, so the English heading has to come from
  // template_key.
  const card = { id: 'card', kind: 'personal', template_key: 'birthday', person_name: 'سارة', title: 'عيد ميلاد: سارة' }
  const news = { announcements: [], vacancies: [], milestones: [{ ...card, created_at: TODAY }] } as object as HubNews
  expect(buildTickerItems(news, TODAY, 'en')).toMatchObject([{ title: 'Birthday', body: 'سارة' }])
})
