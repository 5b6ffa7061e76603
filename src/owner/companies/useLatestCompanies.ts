import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'
import type { ListedCompany } from '../jsonColumns'

const ASKED_EVERY_MS = 20_000

/** The companies as they are by now. They keep their places, so that nothing moves under the operator's hand. */
export function useLatestCompanies(listed: ListedCompany[]): ListedCompany[] {
  const [latest, setLatest] = useState<ListedCompany[]>([])
  const ids = listed.map(({ id }) => id).join()

  const ask = useMemo(() => {
    let justRead = true
    return async () => {
      if (!justRead && ids) {
        const { data } = await supabase
          .from('tenant_companies')
          .select(
            'id, tenant_id, company_name, full_name, email, phone, zatca_vat_number, zatca_cr_number, zatca_environment, zatca_status',
          )
          .in('id', ids.split(','))
        if (data) setLatest(data)
      }
      justRead = false
    }
  }, [ids])
  useAskedAgain(ask, ASKED_EVERY_MS)

  return useMemo(() => {
    const byId = new Map(latest.map(company => [company.id, company]))
    return listed.map(company => byId.get(company.id) ?? company)
  }, [listed, latest])
}
