import { createRoot } from 'react-dom/client'
import { installLatinDigits } from '../foundation/text/latinDigits'
import '../foundation/kit/theme.css'
import { EmployeeApp } from './EmployeeApp'
import { isNativeApp } from './native/bridge'

installLatinDigits()
createRoot(document.getElementById('root')!).render(<EmployeeApp />)

// Lets the page open without a network. Everything else works without it.
if (!isNativeApp()) navigator.serviceWorker?.register('/m/sw.js', { scope: '/m/' }).catch(() => {})
