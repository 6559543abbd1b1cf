import type { KeyboardEvent } from 'react'

/** The option on which a key lands; null for a key that is not the group's. */
export function optionAfterKey(key: string, index: number, count: number, rightToLeft: boolean) {
  const [onward, backward] = rightToLeft ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft']
  if (key === 'ArrowDown' || key === onward) return (index + 1) % count
  if (key === 'ArrowUp' || key === backward) return (index + count - 1) % count
  if (key === 'Home') return 0
  return key === 'End' ? count - 1 : null
}

/** Moves the focus among buttons that are drawn as radios. Returns the place of the one that has it now. */
export function moveAmongRadios(event: KeyboardEvent<HTMLElement>): number | null {
  const radio = event.currentTarget
  const group = radio.closest('[role="radiogroup"]')
  const radios = [...(group?.querySelectorAll<HTMLElement>('[role="radio"]') ?? [radio])]
  const rightToLeft = getComputedStyle(radio).direction === 'rtl'
  const to = optionAfterKey(event.key, radios.indexOf(radio), radios.length, rightToLeft)
  if (to === null) return null
  event.preventDefault()
  radios[to]?.focus()
  return to
}
