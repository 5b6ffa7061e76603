import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { show } from '../../../../tests/screen'
import { type Authority, type Role, roleAccess } from '../../access/permissions'
import { type Workspace, WorkspaceContext } from '../../workspace'
import { ReadOnlyNotice } from './ReadOnlyNotice'

const OWNER: Role = { isOwner: true, isAdmin: true }
const ADMIN: Role = { isOwner: false, isAdmin: true, staff: { permissions: { ver: 2, views: [] } } }
const staff = (...approvals: string[]): Role => ({
  ...{ isOwner: false, isAdmin: false },
  staff: { permissions: { ver: 2, views: ['scm'], approvals } },
})

const APPROVAL = { ar: 'صلاحية الموافقة المبدئية على الطلبات', en: 'First-level approval of requests' }
const WAREHOUSE = { ar: 'طلبات المستودعات', en: 'Warehouse requests' }
const FINANCE = { ar: 'طلبات المالية والمشتريات', en: 'Finance & purchase requests' }
const ADMINISTRATOR = { ar: 'مدير (يرى كل الشاشات)', en: 'Admin (all screens)' }

test.each<[string, Role, Authority[], typeof APPROVAL | null]>([
  ['the owner has every right', OWNER, ['warehouse', 'admin'], null],
  ['an administrator has every right, whatever is ticked', ADMIN, ['any', 'finance', 'admin'], null],
  ['whoever has the right sees the buttons', staff('warehouse'), ['warehouse'], null],
  ['whoever has only another one does not', staff('finance', 'hr'), ['warehouse'], WAREHOUSE],
  ['any approval will do', staff('hr'), ['any'], null],
  ['no approval at all', staff(), ['any'], APPROVAL],
  ['of several rights the first that is lacking', staff('hr'), ['any', 'finance', 'admin'], FINANCE],
  ['no approval makes an administrator', staff('hr', 'warehouse', 'finance'), ['admin'], ADMINISTRATOR],
  ['a screen whose buttons take nothing more', staff(), [], null],
])('%s', (_, role, takes, right) => {
  const workspace = { isAdmin: role.isAdmin, access: roleAccess(role) } as Workspace
  for (const lang of ['ar', 'en'] as const) {
    const { unmount } = show(
      <WorkspaceContext value={workspace}>
        <ReadOnlyNotice takes={takes} />
      </WorkspaceContext>,
      lang,
    )
    const named = screen.queryByTestId('read-only')?.textContent?.match(/[«“](.*)[»”]/)?.[1]
    expect(named, lang).toBe(right?.[lang])
    unmount()
  }
})
