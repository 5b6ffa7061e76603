import { ConfirmButton } from '../foundation/forms/ConfirmButton'

interface DeleteButtonProps {
  testId: string
  label?: string
  look: string
  onDelete: () => unknown
}

/** Takes away what this phone alone keeps: nobody could bring it back, so it asks first. */
export const DeleteButton = ({ testId, label = 'حذف', look, onDelete }: DeleteButtonProps) => (
  <ConfirmButton
    testId={testId}
    label={label}
    back="رجوع"
    look={`${look} text-rose-700!`}
    backLook={look}
    sureLook={`${look} bg-rose-700! text-white!`}
    onConfirm={async () => onDelete()}
  />
)
