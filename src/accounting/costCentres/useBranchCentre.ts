import { supabase } from '../../foundation/backend/client'
import type { Branch, CostCentre } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tellFailure } from '../../foundation/forms/saveMessages'

/** Gives a branch a cost centre of its own, by which its results are known. Null when it got none. */
export function useBranchCentre(): (branch: Branch) => Promise<CostCentre | null> {
  const centres = useSharedTable('cost_centers')
  const branches = useSharedTable('branches')
  return async branch => {
    const { data: centre, error } = await supabase.rpc('link_branch_centre', { p_branch: branch.id })
    if (error) {
      tellFailure(error)
      return null
    }
    centres.takeRows([centre])
    branches.takeRows([{ ...branch, cost_center_id: centre.id }])
    return centre
  }
}
