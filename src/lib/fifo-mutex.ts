/** A lock whose holders are served in the order in which they asked. */
export class FifoMutex {
  private lastRelease: Promise<void> = Promise.resolve()

  /** Completes with the release, once the caller holds the lock. Releasing again does nothing. */
  async acquire(): Promise<() => void> {
    const before = this.lastRelease
    let release = () => {}
    this.lastRelease = new Promise((resolve) => {
      release = resolve
    })
    await before
    return release
  }
}
