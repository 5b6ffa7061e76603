/*
 * Draws the frame of one store: a header with its name, badges and identifying details, and below
 * it whatever the parent passes as children. It reads no table and changes nothing; editing is
 * left to the onEdit callback.
 */
import type { ReactNode } from 'react'
import type { EcomStore } from '../../foundation/backend/schema'
import { Badge } from '../../foundation/kit/Badge'
import { cardCls, compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { StatusBadge } from '../../foundation/records/statuses'
import { useLanguage } from '../../foundation/text/language'
import { STORE_ENVIRONMENTS, STORE_KINDS, STORE_STATUSES } from '../statuses'
import { useStoreText } from './texts'

interface StoreCardProps {
  store: EcomStore
  /**
   * Left out when the user may not edit, and then no edit button is drawn.
   */
  onEdit?: () => void
  children: ReactNode
}

/** A store by its name and what it is for. */
export function StoreCard({ store, onEdit, children }: StoreCardProps) {
  // The language itself is needed beside text, because the jewelry label is picked straight from
  // STORE_KINDS and not from the store texts.
  const { lang } = useLanguage()
  const text = useStoreText()
  const { name, slug, domain, currency, kind, env, status } = store
  // Only an active store keeps the plain card background; any other status turns it grey. The
  // filter drops empty details before joining, so a store without a domain reads 'noor · SAR' and
  // not 'noor ·  · SAR'.
  return (
    <section
      data-testid={`ecs-card-${slug}`}
      className={`${cardCls} min-w-0 p-4 ${status === 'active' ? '' : 'bg-slate-50'}`}
    >
      <header className="mb-4 flex items-start gap-3">
        <div className="min-w-0 grow">
          <div className="flex flex-wrap items-center gap-2">
            <h3 className="font-semibold text-slate-900">{name}</h3>
            {kind === 'jewelry' && <Badge tone="warn" text={STORE_KINDS.jewelry[lang]} />}
            <StatusBadge of={STORE_ENVIRONMENTS} status={env} />
            <StatusBadge of={STORE_STATUSES} status={status} />
          </div>
          <bdi dir="ltr" className="text-slate-500 text-sm">
            {[slug, domain, currency].filter(Boolean).join(' · ')}
          </bdi>
        </div>
        {onEdit && (
          <button
            type="button"
            data-testid={`ecs-edit-${slug}`}
            onClick={onEdit}
            className={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            {text('edit')}
          </button>
        )}
      </header>
      {children}
    </section>
  )
}
