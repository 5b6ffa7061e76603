import { useSyncExternalStore } from 'react'
import { ComingPage } from '../../foundation/kit/ComingPage'
import { legalDocOf } from './legalAddress'

function onHashChange(listener: () => void): () => void {
  window.addEventListener('hashchange', listener)
  return () => window.removeEventListener('hashchange', listener)
}

/** The legal pages are open to everybody; every other address is the app. */
export function RootRouter() {
  const legal = useSyncExternalStore(onHashChange, () => legalDocOf(window.location.hash) !== null)
  return legal ? <ComingPage ar="الصفحات القانونية" en="Legal pages" /> : <ComingPage ar="نافو" en="NAVO ERP" />
}
