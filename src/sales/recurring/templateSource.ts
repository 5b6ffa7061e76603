import { createTableSource } from '../../foundation/backend/tableSource'

/** The templates, for all screens that show them; newest first. The frame asks for them at every start. */
export const templateRegister = createTableSource('recurring_invoices', { requirePhase: 't:recurring_invoices' })
