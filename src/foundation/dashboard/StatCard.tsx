import type { LucideIcon } from 'lucide-react'
import { MOTION_BTN, THEME } from '../kit/theme'
import { type CardAction, DetailCard } from './DetailCard'
import { FittingFigure } from './FittingFigure'

const TONES = {
  azure: [THEME.azure, THEME.navy],
  emerald: ['#047857', '#065F46'],
  rose: ['#E11D48', '#9F1239'],
  amber: ['#B45309', '#92400E'],
}

interface StatCardProps extends CardAction {
  title: string
  value: string | number
  icon: LucideIcon
  tone?: keyof typeof TONES
  testId?: string
}

/** A coloured figure that stands out from the cards around it. */
export function StatCard({ title, value, icon: Icon, tone = 'azure', ...action }: StatCardProps) {
  return (
    <DetailCard
      {...action}
      className="flex min-w-0 items-center gap-3 rounded-xl p-4 text-white shadow-sm"
      buttonClassName={MOTION_BTN}
      style={{ background: `linear-gradient(135deg, ${TONES[tone].join(', ')})` }}
    >
      <span className="@container grid min-w-0 grow gap-1">
        <span className="text-sm leading-5">{title}</span>
        <span className="text-2xl font-semibold leading-8">
          <FittingFigure value={value} />
        </span>
      </span>
      <span className="grid size-11 shrink-0 place-content-center rounded-full bg-white/20">
        <Icon aria-hidden className="size-5.5" />
      </span>
    </DetailCard>
  )
}
