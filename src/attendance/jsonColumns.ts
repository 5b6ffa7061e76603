declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    /** 0 is Sunday. */
    'work_shifts.work_days': number[]
    /** Latitude and longitude of each corner. */
    'work_sites.polygon': [lat: number, lng: number][]
    'work_sites.employee_ids': string[]
    'work_ramadan_periods.shift_ids': string[]
    /** A step without a shift is rest. */
    'shift_rotations.steps': { shift_id: string | null; days: number }[]
  }
}

export {}
