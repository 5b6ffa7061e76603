import { Badge, type BadgeTone } from '../kit/Badge'
import type { ReportColumn } from '../lists/table/columns'
import { type Lang, useLanguage } from '../text/language'

interface StatusLook<Status extends string> {
  ar: string
  en: string
  tone: BadgeTone
  /** What can follow; anything where this isn't said. */
  next?: readonly Status[]
}

/**
 * What a kind of record can be, in the order in which it is offered. Badges, filters (`optionsOf`) and buttons (`canMove`)
 * read the same table, and `supabase/statusMoves.test.ts` holds its moves against the server's.
 */
export type StatusTable<Status extends string> = Record<Status, StatusLook<Status>>

/** The statuses themselves, for choices that aren't those of a register. */
export const statusesIn = <Status extends string>(statuses: StatusTable<Status>) => Object.keys(statuses) as Status[]

export const canMove = <Status extends string>(statuses: StatusTable<Status>, from: Status, to: Status): boolean =>
  statuses[from].next?.includes(to) ?? true

interface StatusBadgeProps<Status extends string> {
  of: StatusTable<Status>
  status: Status
}

export function StatusBadge<Status extends string>({ of: statuses, status }: StatusBadgeProps<Status>) {
  const { lang } = useLanguage()
  const { tone, [lang]: name } = statuses[status]
  return <Badge tone={tone} text={name} />
}

/** The column that tells each record's status; `statusOf` where it isn't the field of that name. */
export function statusColumn<Status extends string, Row extends { status: Status }>(
  statuses: StatusTable<Status>,
  lang: Lang,
): ReportColumn<Row>
export function statusColumn<Status extends string, Row extends object>(
  statuses: StatusTable<Status>,
  lang: Lang,
  statusOf: (row: Row) => Status,
): ReportColumn<Row>
export function statusColumn<Status extends string>(
  statuses: StatusTable<Status>,
  lang: Lang,
  statusOf = ({ status }: { status: Status }) => status,
): ReportColumn<{ status: Status }> {
  return {
    key: 'status',
    label: { ar: 'الحالة', en: 'Status' },
    text: row => statuses[statusOf(row)][lang],
    render: row => <StatusBadge of={statuses} status={statusOf(row)} />,
  }
}
