import type { CompanySettings, Customer, InventoryItem, PosRegister } from '../../foundation/backend/schema'
import { buyerDetails } from '../../foundation/records/buyerDetails'
import { readLocalJson, recall, remember } from '../../foundation/remember'
import { num, textOf } from '../../foundation/text/numbers'
import type { SaleItem } from './cart'
import { deviceStore } from './deviceStore'
import { startCopy } from './outbox'

const MOST_CUSTOMERS = 2000

/** What the till sells from while there is no network. */
export interface TillSnapshot {
  v: 1
  tenant: string
  savedAt: string
  /** The cashier's name. */
  user: string
  numbering: boolean | null
  /** Percent; null without a limit. */
  maxDiscount: number | null
  register: Pick<PosRegister, 'id' | 'code' | 'name' | 'branch_id' | 'require_card_ref'> | null
  branch: { id: string; name: string; cost_center_id: string | null } | null
  shift: { id: string; number: string; cashier_name: string } | null
  items: SaleItem[]
  /** How many items have serial numbers, and so can't be sold from here. */
  skippedSerial: number
  customers: Record<'id' | 'name' | 'code' | 'tax_number' | 'address', string>[]
  settings: Record<'company_name' | 'tax_number' | 'cr_number' | 'national_address' | 'phone', string>
}

interface TillKnows {
  tenant: string
  user: string
  items?: readonly InventoryItem[]
  customers?: readonly Customer[]
  register?: TillSnapshot['register']
  branch?: { id: string; name: string; cost_center_id?: string | null } | null
  shift?: TillSnapshot['shift']
  settings?: Partial<CompanySettings> | null
  maxDiscount?: number | string | null
  numbering?: boolean | null
  now?: Date
}

export function buildTillSnapshot(known: TillKnows): TillSnapshot {
  const { tenant, user, items = [], customers = [], register, branch, shift, settings, numbering = null } = known
  const priced = items.filter(item => num(item.sale_price) > 0)
  const sold = priced.filter(item => item.tracking !== 'serial')
  return {
    v: 1,
    tenant,
    savedAt: (known.now ?? new Date()).toISOString(),
    user,
    numbering,
    maxDiscount: textOf(known.maxDiscount) === '' ? null : num(known.maxDiscount),
    register: register
      ? {
          id: register.id,
          code: register.code,
          name: register.name,
          branch_id: register.branch_id,
          require_card_ref: register.require_card_ref === true,
        }
      : null,
    branch: branch ? { id: branch.id, name: branch.name, cost_center_id: branch.cost_center_id ?? null } : null,
    shift: shift ? { id: shift.id, number: shift.number, cashier_name: shift.cashier_name } : null,
    items: sold.map(item => ({
      id: item.id,
      code: item.code,
      name: item.name,
      barcode: item.barcode ?? '',
      sale_price: num(item.sale_price),
      qty: num(item.qty),
      tracking: item.tracking ?? 'none',
      asset_category: item.asset_category ?? '',
    })),
    skippedSerial: priced.length - sold.length,
    customers: customers.slice(0, MOST_CUSTOMERS).map(customer => ({
      id: customer.id,
      name: customer.name,
      code: customer.code ?? '',
      tax_number: customer.tax_number ?? '',
      address: buyerDetails(customer).customer_address,
    })),
    settings: {
      company_name: settings?.company_name ?? '',
      tax_number: settings?.tax_number ?? '',
      cr_number: settings?.cr_number ?? '',
      national_address: settings?.national_address || settings?.address || '',
      phone: settings?.phone ?? '',
    },
  }
}

const snapshotKey = (tenant: string) => `till-snapshot:${tenant}`
const fallbackKey = (tenant: string) => `navo-pos-offline:${snapshotKey(tenant)}`

/** Whether the device keeps it. Nothing is sold without a shift. Its items can have been read a while ago. */
export async function saveTillSnapshot(
  snapshot: TillSnapshot,
  readAt = Date.parse(snapshot.savedAt),
): Promise<boolean> {
  const { tenant, shift } = snapshot
  if (!tenant || !shift) return false
  const stored = await deviceStore.put(snapshotKey(tenant), snapshot).catch(() => false)
  // Where the device stored it, an older copy would only take room.
  const text = stored ? null : JSON.stringify(snapshot)
  remember(fallbackKey(tenant), text)
  if (!stored && recall(fallbackKey(tenant)) !== text) return false
  startCopy(tenant, snapshot.savedAt, readAt)
  return true
}

export async function loadTillSnapshot(tenant: string): Promise<TillSnapshot | null> {
  const stored = await deviceStore.get<TillSnapshot>(snapshotKey(tenant)).catch(() => undefined)
  const fallback = readLocalJson<TillSnapshot | null>(fallbackKey(tenant), null)
  // Where the store broke down later, the other copy is the newer one.
  return stored && !(fallback && fallback.savedAt > stored.savedAt) ? stored : fallback
}

/** Sells nothing more from here into a shift that is over. */
export async function forgetTillSnapshot(tenant: string, shiftId: string): Promise<void> {
  const snapshot = await loadTillSnapshot(tenant)
  if (snapshot?.shift?.id !== shiftId) return
  remember(fallbackKey(tenant), null)
  await deviceStore.remove(snapshotKey(tenant)).catch(() => {})
}

const TENANT_KEY = 'navo_till_tenant'

/** The company whose snapshot the till opens on this device. */
export const getTillTenant = (): string => recall(TENANT_KEY) ?? ''
export const setTillTenant = (tenant: string): void => remember(TENANT_KEY, tenant)
