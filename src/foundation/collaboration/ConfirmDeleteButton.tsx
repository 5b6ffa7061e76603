import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { compactBtnCls, dangerBtnCls, iconBtnCls, secondaryBtnCls } from '../kit/theme'
import { useLanguage } from '../text/language'

/** Deletes after a second press. */
export function ConfirmDeleteButton({ id, onDelete }: { id: string; onDelete: () => Promise<unknown> }) {
  const { t } = useLanguage()
  const [state, setState] = useState<'idle' | 'asking' | 'deleting'>('idle')

  async function remove() {
    setState('deleting')
    await onDelete()
    setState('idle')
  }

  if (state === 'idle') {
    return (
      <button
        type="button"
        data-testid={`del-${id}`}
        title={t('delete')}
        aria-label={t('delete')}
        onClick={() => setState('asking')}
        className={iconBtnCls}
      >
        <Trash2 aria-hidden className="size-4" />
      </button>
    )
  }
  return (
    <span className="inline-flex gap-2">
      <button
        type="button"
        data-testid={`del-confirm-${id}`}
        disabled={state === 'deleting'}
        onClick={remove}
        className={`${dangerBtnCls} ${compactBtnCls}`}
      >
        {t('delete')}
      </button>
      <button
        type="button"
        data-testid={`del-cancel-${id}`}
        disabled={state === 'deleting'}
        onClick={() => setState('idle')}
        className={`${secondaryBtnCls} ${compactBtnCls}`}
      >
        {t('cancel')}
      </button>
    </span>
  )
}
