import { useEffect } from 'react'
import { sharedTables } from '../backend/sharedTables'
import { useFigures } from '../backend/useFigures'
import { useStore } from '../store'

const { hr_requests } = sharedTables
let shownRequests = hr_requests.state.get().rows

/** The news, and the departmental requests that whoever works now decides on or follows. */
export function useHubToday() {
  const { figures: today, failed, retry } = useFigures('hub_today', {})
  // Nobody reads the table itself: it changes with what was filed and decided on this page.
  const requests = useStore(hr_requests.state, ({ rows }) => rows)
  useEffect(() => {
    // One answer is enough for all that show it.
    if (shownRequests === requests) return
    shownRequests = requests
    retry()
  }, [requests, retry])
  return { today, failed, retry }
}
