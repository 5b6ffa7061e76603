/*
 * A select controlled by its parent, with one entry for no store ahead of the given stores, whose
 * ids serve as values.
 */
import type { EcomStore } from '../foundation/backend/schema'
import { inputCls } from '../foundation/kit/theme'

interface StoreSelectProps {
  /** What the choice of no store is called. */
  none: string
  stores: EcomStore[]
  /**
   * Owned by the parent: a choice only shows once onChoose has led to a new value here.
   */
  value: string
  onChoose: (store: string) => void
  'data-testid': string
}

/** Chooses a store above a list. */
export const StoreSelect = ({ none, stores, value, onChoose, ...attributes }: StoreSelectProps) => (
  <select
    {...attributes}
    aria-label={none}
    value={value}
    onChange={({ target }) => onChoose(target.value)}
    className={`${inputCls} w-auto! max-w-60`}
  >
    <option value="">{none}</option>
    {stores.map(({ id, name }) => (
      <option key={id} value={id}>
        {name}
      </option>
    ))}
  </select>
)
