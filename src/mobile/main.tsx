import { createRoot } from 'react-dom/client'
import { ComingPage } from '../foundation/kit/ComingPage'
import '../foundation/kit/theme.css'

createRoot(document.getElementById('root')!).render(<ComingPage ar="تطبيق الموظفين" en="Employee app" />)
