/*
 * Mounts ConsoleRoot in the page element with id root, after calling installLatinDigits.
 */
import { createRoot } from 'react-dom/client'
import { installLatinDigits } from '../foundation/text/latinDigits'
import '../foundation/kit/theme.css'
import { ConsoleRoot } from './ConsoleRoot'

installLatinDigits()
createRoot(document.getElementById('root')!).render(<ConsoleRoot />)
