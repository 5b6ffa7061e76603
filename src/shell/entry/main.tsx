import { createRoot } from 'react-dom/client'
import { installLatinDigits } from '../../foundation/text/latinDigits'
import '../../foundation/kit/theme.css'
import { installErrorReporter } from './errorReporter'
import { RootRouter } from './RootRouter'
import { keepTillOffline } from './tillCache'

installLatinDigits()
installErrorReporter()
keepTillOffline()
createRoot(document.getElementById('root')!).render(<RootRouter />)
