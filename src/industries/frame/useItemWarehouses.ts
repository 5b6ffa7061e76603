import { useFigures } from '../../foundation/backend/useFigures'
import { MAIN_WAREHOUSE } from '../../foundation/text/storedNames'

/** The warehouses where items lie, the likeliest first. */
export function useItemWarehouses(): string[] {
  const { figures } = useFigures('stocked_warehouses', {})
  return [...new Set([...(figures ?? []), MAIN_WAREHOUSE])]
}
