/*
 * Gives the insights today's date, read again on each render.
 */
import { todayISO } from '../../foundation/text/dates'
import { CrmInsights } from './CrmInsights'

export const CrmInsightsMount = () => <CrmInsights today={todayISO()} />
