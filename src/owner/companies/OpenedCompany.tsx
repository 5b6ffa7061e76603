import { useEffect } from 'react'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useStore } from '../../foundation/store'
import { closeCompany, openedCompany } from './openCompany'

const TenantDrawer = lazyScreen(() => import('./TenantDrawer'), 'TenantDrawer', null)

/** The company that a panel opened, if one did. */
export function OpenedCompany() {
  const id = useStore(openedCompany, opened => opened.id)
  // Whoever signs in next begins with none.
  useEffect(() => closeCompany, [])
  return id && <TenantDrawer key={id} id={id} />
}
