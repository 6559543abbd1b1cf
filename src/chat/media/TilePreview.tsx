interface TilePreviewProps {
  kind: string
  address: string
  /** Read out to who does not see the picture; empty when what lies around it says the same. */
  name?: string
  onError?: () => void
}

/** A picture, or the first moment of a video, cut to fill its tile. */
export function TilePreview({ kind, address, name = '', onError }: TilePreviewProps) {
  const look = 'pointer-events-none absolute inset-0 size-full object-cover'
  if (kind === 'video') {
    return (
      <video
        // Without a moment to show, phones of Apple show nothing before the video plays.
        src={`${address}#t=0.001`}
        muted
        playsInline
        preload="metadata"
        tabIndex={-1}
        onError={onError}
        className={look}
      />
    )
  }
  return (
    <img
      src={address}
      alt={name}
      loading="lazy"
      decoding="async"
      draggable={false}
      onError={onError}
      className={look}
    />
  )
}
