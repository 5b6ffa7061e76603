/*
 * Frames one onboarding step with its number, its title and a help bubble, around whatever content
 * the caller gives.
 */
import type { ReactNode } from 'react'
import { cardCls } from '../../foundation/kit/theme'
import { HelpBubble } from '../HelpBubble'
import { ZATCA_STEP_HELP } from './texts'

interface ZatcaStepCardProps {
  /**
   * The literal numbers keep the help lookup in range; a sixth step needs a sixth entry in
   * ZATCA_STEP_HELP.
   */
  step: 1 | 2 | 3 | 4 | 5
  title: string
  children: ReactNode
}

/**
 * Steps count from 1 and the help list from 0, so step 3 takes entry 2.
 */
export const ZatcaStepCard = ({ step, title, children }: ZatcaStepCardProps) => (
  <section data-testid={`zstep-${step}`} className={`${cardCls} p-4`}>
    <header className="relative mb-3 flex items-center gap-2.5">
      <span className="grid size-7 shrink-0 place-content-center rounded-full bg-brand-soft font-semibold text-brand text-sm">
        {step}
      </span>
      <h3 className="min-w-0 font-semibold text-slate-900">{title}</h3>
      <HelpBubble n={step} {...ZATCA_STEP_HELP[step - 1]} />
    </header>
    {children}
  </section>
)
