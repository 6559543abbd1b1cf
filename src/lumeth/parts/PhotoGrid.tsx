import { useSteadyAttachmentUrl } from '#uploads/stored/use-attachment-url.ts'

/** Pictures of a child or of a home, by their attachment ids. */
export function PhotoGrid({ photoRefs }: { photoRefs: string[] }) {
  return (
    <div className="grid grid-cols-3 gap-2">
      {[...new Set(photoRefs)].map((photoRef) => (
        <PhotoTile key={photoRef} photoRef={photoRef} />
      ))}
    </div>
  )
}

/** Blank until its address is known. The size is fixed, as the picture may be a large one. */
export function PhotoTile({ photoRef }: { photoRef: string }) {
  const url = useSteadyAttachmentUrl(photoRef)
  return (
    <div className="aspect-square overflow-hidden rounded-field bg-cream-warm">
      {url && (
        <img src={url} alt="" loading="lazy" decoding="async" className="size-full object-cover" />
      )}
    </div>
  )
}
