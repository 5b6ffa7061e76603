import { useLanguage } from '../text/language'
import { AuthCard } from './AuthCard'

/** For whoever publishes the pages without the service's address. */
export function NoBackend() {
  const { t } = useLanguage()
  return (
    <AuthCard>
      <p role="alert" className="text-slate-800 leading-7">
        {t('env_missing')}
      </p>
    </AuthCard>
  )
}
