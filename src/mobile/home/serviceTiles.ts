import {
  AudioLines,
  BookUser,
  CalendarDays,
  ClipboardList,
  History,
  type LucideIcon,
  NotebookPen,
  Palmtree,
  ReceiptText,
  ScanLine,
  User,
  Users,
} from 'lucide-react'
import type { EmployeeHome } from '../employeeHome'
import { FEED_CATEGORIES, type FeedCategory } from '../feedCategories'
import type { ServiceKey } from '../serviceProps'

export interface ServiceTileData {
  key: ServiceKey
  name: string
  Icon: LucideIcon
  colour: string
  /** How much is new there. */
  count?: number
}

const DAILY: ServiceTileData[] = [
  { key: 'myday', name: 'دوامي', Icon: CalendarDays, colour: '#4a2fe0' },
  { key: 'req', name: 'الطلبات', Icon: ClipboardList, colour: '#0f766e' },
  { key: 'dir', name: 'دليل الهاتف', Icon: BookUser, colour: '#0369a1' },
]
const OWN: ServiceTileData[] = [
  { key: 'scan', name: 'الماسح الضوئي', Icon: ScanLine, colour: '#1d4ed8' },
  { key: 'voice', name: 'تسجيلات صوتية', Icon: AudioLines, colour: '#be123c' },
  { key: 'notes', name: 'ملاحظاتي ومواعيدي', Icon: NotebookPen, colour: '#a16207' },
  { key: 'hol', name: 'الإجازات الرسمية', Icon: Palmtree, colour: '#047857' },
  { key: 'log', name: 'سجل حضوري', Icon: History, colour: '#6d28d9' },
  { key: 'pay', name: 'قسائم الراتب', Icon: ReceiptText, colour: '#0e7490' },
]
const TEAM: ServiceTileData = { key: 'team', name: 'فريقي', Icon: Users, colour: '#c2410c' }
const ME: ServiceTileData = { key: 'me', name: 'ملفي', Icon: User, colour: '#475569' }

/** All that the app opens, in the order of its tiles. */
export function serviceTiles({ feed, is_supervisor }: Pick<EmployeeHome, 'feed' | 'is_supervisor'>): ServiceTileData[] {
  const news = (Object.keys(FEED_CATEGORIES) as FeedCategory[]).map(category => {
    const { title, Icon, colour } = FEED_CATEGORIES[category]
    return { key: `feed:${category}` as const, name: title, Icon, colour, count: feed?.[category] ?? 0 }
  })
  return [...DAILY, ...news, ...OWN, ...(is_supervisor ? [TEAM] : []), ME]
}
