import { Camera, Images, ScanLine } from 'lucide-react'
import type { ReactNode } from 'react'
import { hasNativeScanner } from '../native/documentScanner'
import { PRIMARY, SECONDARY } from '../pieces'

interface PageSourcesProps {
  busy: boolean
  /** On the phone's own scanner. */
  label: string
  photoLabel: string
  /** There is no page yet: photos that were taken before are offered too, and no other button is as important. */
  isFirst?: boolean
  addPhotos: (files: readonly File[]) => void
  scanNatively: () => void
}

/** Where new pages come from. */
export function PageSources({ busy, label, photoLabel, isFirst, addPhotos, scanNatively }: PageSourcesProps) {
  const look = isFirst ? PRIMARY : SECONDARY
  if (hasNativeScanner()) {
    return (
      <button type="button" disabled={busy} onClick={scanNatively} className={`${look} w-full`}>
        <ScanLine aria-hidden className="size-5" />
        {label}
      </button>
    )
  }
  return (
    <div className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-2">
      <PhotoInput onPick={addPhotos} look={look} camera>
        <Camera aria-hidden className="size-5" />
        {photoLabel}
      </PhotoInput>
      {isFirst && (
        <PhotoInput onPick={addPhotos} look={SECONDARY}>
          <Images aria-hidden className="size-5" />
          من معرض الصور
        </PhotoInput>
      )}
    </div>
  )
}

interface PhotoInputProps {
  /** Takes one photo, in place of any that are there. */
  camera?: boolean
  look: string
  onPick: (files: readonly File[]) => void
  children: ReactNode
}

const PhotoInput = ({ camera, look, onPick, children }: PhotoInputProps) => (
  <label className={`${look} cursor-pointer focus-within:outline-2 focus-within:outline-offset-2`}>
    <input
      type="file"
      accept="image/*"
      data-testid={camera ? 'scan-camera' : 'scan-gallery'}
      capture={camera && 'environment'}
      multiple={!camera}
      onChange={event => {
        onPick([...(event.target.files ?? [])])
        // The same photo can be picked again.
        event.target.value = ''
      }}
      className="sr-only"
    />
    {children}
  </label>
)
