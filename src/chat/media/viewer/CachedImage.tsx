/*
 * Loads a picture off screen first, and calls children with its address only once that has
 * succeeded. Addresses that loaded go into the shared loadedImageUrls, so a later mount with one
 * of them skips the skeleton. A failure shows the fallback or an icon, and reaches the caller
 * through onError.
 */
import { Image as ImageIcon } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { mergeClassNames } from '#ui/class-names.ts'
import { useLatest } from '#ui/use-latest.ts'
import { loadedImageUrls, rememberLoadedImage } from './loaded-images.ts'

interface CachedImageProps {
  src: string | null | undefined
  /** Draws the picture once it has loaded. */
  children: (address: string) => ReactNode
  onError?: () => void
  /** Shown in place of a picture that did not load. */
  fallback?: ReactNode
  className?: string
}

export function CachedImage(props: CachedImageProps) {
  // The state is worked out once per mount, so another address needs a fresh SourceImage; without
  // the key an 'error' would stick to the next address.
  return <SourceImage key={props.src} {...props} />
}

function SourceImage({ src, children, onError, fallback, className }: CachedImageProps) {
  const [state, setState] = useState(() => {
    // Without an address the error look shows at once, and onError is not called.
    if (!src) return 'error'
    return loadedImageUrls.has(src) ? 'loaded' : 'loading'
  })
  const latestOnError = useLatest(onError)

  useEffect(() => {
    if (!src || state !== 'loading') return undefined
    const image = new Image()
    image.onload = () => {
      rememberLoadedImage(src)
      setState('loaded')
    }
    image.onerror = () => {
      setState('error')
      latestOnError.current?.()
    }
    image.src = src
    // A load that ends after the address has changed or the picture has gone must report nothing.
    return () => {
      image.onload = null
      image.onerror = null
    }
  }, [src, state, latestOnError])

  if (state === 'error' && fallback) return fallback
  return (
    <div className={mergeClassNames('relative', className)}>
      {state === 'error' && (
        <div className="grid size-full max-h-60 max-w-60 place-items-center rounded-sm border border-hairline bg-cream-warm p-6 text-text-muted">
          <ImageIcon aria-hidden="true" size={28} />
        </div>
      )}
      {state === 'loading' && <div className="qu-skeleton absolute inset-0" />}
      {state === 'loaded' && src && children(src)}
    </div>
  )
}
