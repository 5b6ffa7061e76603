/*
 * Runs installLatinDigits before the first render, mounts EmployeeApp in the root element, and
 * calls keepPage only outside the native app.
 */
import { createRoot } from 'react-dom/client'
import { keepPage } from '../foundation/keepPage'
import { installLatinDigits } from '../foundation/text/latinDigits'
import '../foundation/kit/theme.css'
import { EmployeeApp } from './EmployeeApp'
import { isNativeApp } from './native/bridge'

installLatinDigits()
createRoot(document.getElementById('root')!).render(<EmployeeApp />)
if (!isNativeApp()) keepPage('/m/sw.js', '/m/')
