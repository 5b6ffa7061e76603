/*
 * Starts the page: the global set-up runs first, then React draws the router into the root
 * element.
 */
import { createRoot } from 'react-dom/client'
import { installLatinDigits } from '../../foundation/text/latinDigits'
import '../../foundation/kit/theme.css'
import { keepTill } from '../../pos/tillPage/keepTill'
import { installErrorReporter } from './errorReporter'
import { RootRouter } from './RootRouter'

installLatinDigits()
// Comes before the render, so that uncaught errors of the first drawing are heard too.
installErrorReporter()
keepTill()
createRoot(document.getElementById('root')!).render(<RootRouter />)
