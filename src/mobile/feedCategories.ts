/*
 * Holds the title, empty text, icon and colour of each feed category in one table, from which the
 * category type is derived.
 */
import { BriefcaseBusiness, CalendarClock, Gavel, Megaphone, PartyPopper, Trophy } from 'lucide-react'

/** What the company tells its employees, in the order of the tiles. */
export const FEED_CATEGORIES = {
  news: { title: 'الإعلانات', empty: 'لا توجد إعلانات حالية.', Icon: Megaphone, colour: '#0369a1' },
  decisions: { title: 'القرارات', empty: 'لا توجد قرارات حالية.', Icon: Gavel, colour: '#6d28d9' },
  jobs: { title: 'الوظائف', empty: 'لا توجد وظائف شاغرة معلنة.', Icon: BriefcaseBusiness, colour: '#0f766e' },
  meetings: { title: 'الاجتماعات', empty: 'لا توجد اجتماعات قادمة.', Icon: CalendarClock, colour: '#b45309' },
  celebrations: { title: 'الاحتفالات', empty: 'لا توجد احتفالات بعد.', Icon: PartyPopper, colour: '#be185d' },
  achievements: { title: 'منجزات الشركة', empty: 'لا توجد منجزات بعد.', Icon: Trophy, colour: '#a16207' },
}
/**
 * A key added above widens this type, and feedFacts then fails to compile until it has a list for
 * the new category.
 */
export type FeedCategory = keyof typeof FEED_CATEGORIES
