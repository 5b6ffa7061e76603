import { ComingPage } from '../../foundation/kit/ComingPage'
import { useLegalDoc } from './legalAddress'

/** The legal pages are open to everybody; every other address is the app. */
export function RootRouter() {
  const legal = useLegalDoc() !== null
  return legal ? <ComingPage ar="الصفحات القانونية" en="Legal pages" /> : <ComingPage ar="نافو" en="NAVO ERP" />
}
