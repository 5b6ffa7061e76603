import { Trash2 } from 'lucide-react'
import { ConfirmButton } from '../foundation/forms/ConfirmButton'
import { iconBtnCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'

/** Deletes after a second press. */
export function ConfirmDeleteButton({ id, onDelete }: { id: string; onDelete: () => Promise<unknown> }) {
  const { t } = useLanguage()
  return (
    <ConfirmButton
      testId={`del-${id}`}
      sureTestId={`del-confirm-${id}`}
      label={t('delete')}
      icon={Trash2}
      iconOnly
      atEnd
      look={iconBtnCls}
      onConfirm={onDelete}
    />
  )
}
