import { Trash2 } from 'lucide-react'
import { RowConfirmButton } from '../foundation/forms/RowConfirmButton'
import { useLanguage } from '../foundation/text/language'

/** Deletes after a second press. */
export function ConfirmDeleteButton({ id, onDelete }: { id: string; onDelete: () => Promise<unknown> }) {
  const { t } = useLanguage()
  return (
    <RowConfirmButton
      testId={`del-${id}`}
      sureTestId={`del-confirm-${id}`}
      label={t('delete')}
      icon={Trash2}
      onConfirm={onDelete}
    />
  )
}
