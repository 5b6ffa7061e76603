import { FileUp } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { secondaryBtnCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { formText } from './formTexts'

interface FileInputProps extends Pick<ComponentProps<'input'>, 'accept'> {
  onFile: (file: File | undefined) => void
  'data-testid': string
}

/** The file that belongs to a record. The browser's own field speaks the language of the browser. */
export function FileInput({ onFile, ...attributes }: FileInputProps) {
  const { lang } = useLanguage()
  const [name, setName] = useState('')
  return (
    <span className={`${secondaryBtnCls} max-w-full has-focus-visible:outline-2`}>
      <FileUp aria-hidden className="size-4 shrink-0" />
      <bdi className="min-w-0 truncate">{name || formText(lang, 'choose_file')}</bdi>
      <input
        {...attributes}
        type="file"
        onChange={({ target }) => {
          const file = target.files?.[0]
          setName(file?.name ?? '')
          onFile(file)
        }}
        className="sr-only"
      />
    </span>
  )
}
