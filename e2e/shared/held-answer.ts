/** For a fault's `delay`: the answer arrives when the journey lets it. */
export function heldAnswer() {
  let arrive = () => {}
  const delay = new Promise<void>((resolve) => {
    arrive = resolve
  })
  return { delay, arrive }
}
