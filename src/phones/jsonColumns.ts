/*
 * Types the data the phone screens exchange with the backend: the overview that buildDeviceRows
 * joins by employee_id, the details of a log entry, and the answers of the device calls. The
 * module declaration at the end merges these shapes into the shared JsonColumns interface, so they
 * are looked up there by key.
 */
import type { DeviceAuditLog } from '../foundation/backend/schema'

export type StopReason = 'terminated' | 'resigned' | 'stopped_work' | 'other'

/** What a procedure answers that refuses by a code, and not by failing. */
export type DeviceAnswer<More = object> = ({ ok: true } & More) | { ok: false; error: string }

/** Told once. */
export type ActivationCode = { code: string; expires_at: string; employee_code: string }

export interface DeviceOverview {
  devices: { employee_id: string; label: string; via: 'hr' | 'self'; activated_at: string }[]
  /**
   * Codes may be listed after they expire; buildDeviceRows compares expires_at with the clock.
   */
  pending: { employee_id: string; expires_at: string }[]
  /**
   * Employees may be absent here; buildDeviceRows then takes an allowance of 1 with 0 used.
   */
  quota: { employee_id: string; allowance: number; used: number }[]
  stops: {
    id: string
    employee_id: string
    /**
     * Only approved turns the employee's state to stopped; pending leaves it as it was.
     */
    status: 'pending' | 'approved'
    reason_type: StopReason
    reason: string
    requested_by: string | null
    requested_by_id: string
    requested_at: string
  }[]
  /** The employees who have a login. */
  logins: string[]
  is_manager: boolean
  can_manage: boolean
  /** The caller, as `requested_by_id` names him. */
  me: string
}

/**
 * Declaration merging adds keys to the existing interface, so the path must keep resolving to the
 * module that declares it.
 */
declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'device_audit_log.details': {
      req_type?: string
      target?: string
      scope?: 'all' | 'dept'
      type?: StopReason
      was?: StopReason
      reason?: string
      requested_by?: string
      note?: string
      self_approved?: boolean
      via?: 'hr' | 'self'
      label?: string
      attempts?: number
      code_created_by?: string
      /** Why somebody was checked out without pressing. */
      auto?: 'left' | 'forgotten'
    }
    device_overview: DeviceOverview
    device_bio_overview: { items: { employee_id: string }[] }
    device_log: Omit<DeviceAuditLog, 'tenant_id'>[]
    /**
     * The code and its expiry can be read only after ok has been checked, as the refusing half of
     * the union carries just an error.
     */
    device_hr_generate_code: DeviceAnswer<ActivationCode>
    device_hr_revoke: DeviceAnswer
    device_hr_grant_self: DeviceAnswer
    device_hr_bio_reset: DeviceAnswer
    device_stop_request: DeviceAnswer
    device_stop_decide: DeviceAnswer
    device_stop_lift: DeviceAnswer
    device_stop_cancel: DeviceAnswer
    device_self_request_code: DeviceAnswer<ActivationCode>
    device_self_status: {
      staff: boolean
      stopped: boolean
      device: { label: string; activated_at: string } | null
      used: number
      allowance: number
      employee_code: string | null
      pending_until: string | null
    }
  }
}
