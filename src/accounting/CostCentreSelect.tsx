import type { ComponentProps } from 'react'
import { costCentreCache } from '../foundation/backend/tenantContext'
import { inputCls } from '../foundation/kit/theme'
import { useStore } from '../foundation/store'
import { useLanguage } from '../foundation/text/language'
import { costCentreName } from './costCentreLabel'

interface CostCentreSelectProps extends Omit<ComponentProps<'select'>, 'value' | 'onChange'> {
  /** Null until one is chosen, which shows that of the user's own branch. */
  value: string | null
  onChange: (id: string) => void
  /** Offers the closed ones too. */
  withClosed?: boolean
  'data-testid'?: string
}

/** The cost centre of a record, or none. The mount of the screen calls `useCostCentres`. */
export function CostCentreSelect({ value, onChange, withClosed = false, ...attributes }: CostCentreSelectProps) {
  const { t } = useLanguage()
  const { rows: centres, own } = useStore(costCentreCache, cache => cache)
  return (
    <select {...attributes} value={value ?? own} onChange={({ target }) => onChange(target.value)} className={inputCls}>
      <option value="">{t('cc_none')}</option>
      {centres
        .filter(({ status }) => withClosed || status !== 'closed')
        .map(centre => (
          <option key={centre.id} value={centre.id}>
            {costCentreName(centre)}
          </option>
        ))}
    </select>
  )
}
