import type { ExecutiveKpi } from './executiveKpis'

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    /** Null for a figure that couldn't be worked out. */
    home_figures: Record<ExecutiveKpi, number | null>
  }
}
