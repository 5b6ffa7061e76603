import type { MarketingSpendRequest } from '../../foundation/backend/schema'
import type { StatusTable } from '../../foundation/records/statuses'

export const SPEND_REQUEST_STATUSES: StatusTable<MarketingSpendRequest['status']> = {
  pending: { ar: 'بانتظار الحسابات', en: 'Waiting for accounting', tone: 'warn', next: ['approved', 'returned'] },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'good', next: [] },
  returned: { ar: 'معاد للتسويق', en: 'Returned to marketing', tone: 'risk', next: ['pending'] },
}
