interface TileSkeletonsProps {
  count: number
  /** The columns and gaps of the grid. */
  className: string
}

export function TileSkeletons({ count, className }: TileSkeletonsProps) {
  return (
    <div role="status" aria-busy="true" className={`grid ${className}`}>
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the tiles are all alike.
        <div key={index} aria-hidden="true" className="qu-skeleton aspect-square" />
      ))}
    </div>
  )
}
