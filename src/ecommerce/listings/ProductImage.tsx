import { useState } from 'react'

interface ProductImageProps {
  /** Where the store's platform has it. */
  url: string | null
  className: string
}

/** A product's picture, as long as its platform shows it; an empty square otherwise. */
export function ProductImage({ url, className }: ProductImageProps) {
  const [failed, setFailed] = useState<string>()
  if (!url || !/^https:\/\//i.test(url) || failed === url) {
    return <span aria-hidden className={`${className} block shrink-0 rounded-md bg-slate-100`} />
  }
  return (
    <img
      src={url}
      alt=""
      loading="lazy"
      referrerPolicy="no-referrer"
      onError={() => setFailed(url)}
      className={`${className} shrink-0 rounded-md object-cover`}
    />
  )
}
