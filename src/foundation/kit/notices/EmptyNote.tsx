import { useLanguage } from '../../text/language'

/** Stands in place of a small table or chart that has nothing to show. */
export function EmptyNote({ text }: { text?: string }) {
  const { t } = useLanguage()
  return <p className="px-2 py-6 text-center text-sm text-slate-500">{text ?? t('no_data')}</p>
}
