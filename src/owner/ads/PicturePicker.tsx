import { ImageUp } from 'lucide-react'
import { useState } from 'react'
import { detectLogoZoom } from '../../foundation/ads/imageZoom'
import { supabase } from '../../foundation/backend/client'
import { showToast } from '../../foundation/kit/notices/toasts'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { adUploadErrorText, uploadAdImage } from './upload'

interface PicturePickerProps {
  label: string
  /** Gets the address of the stored picture, and the zoom that crops its transparent margin. */
  onPicture: (picture: { src: string; zoom: number }) => void
  testId?: string
}

/** Stores a picture for a design. */
export function PicturePicker({ label, onPicture, testId }: PicturePickerProps) {
  const { lang } = useLanguage()
  const [uploading, setUploading] = useState(false)

  async function upload(file: File | undefined) {
    if (!file) return
    setUploading(true)
    try {
      const zoom = await detectLogoZoom(file)
      onPicture({ src: await uploadAdImage(supabase, file), zoom })
    } catch (error) {
      showToast(adUploadErrorText(error, lang))
    } finally {
      setUploading(false)
    }
  }

  return (
    <label
      className={`${secondaryBtnCls} focus-within:outline-2 focus-within:outline-brand focus-within:outline-offset-2 has-disabled:opacity-55`}
    >
      <ImageUp aria-hidden className="size-4" />
      {label}
      <input
        type="file"
        data-testid={testId}
        accept="image/png,image/jpeg,image/webp,image/gif"
        disabled={uploading}
        onChange={({ target }) => {
          const file = target.files?.[0]
          target.value = ''
          upload(file)
        }}
        className="sr-only"
      />
    </label>
  )
}
