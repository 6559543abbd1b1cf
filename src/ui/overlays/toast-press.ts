interface OutsideEvent {
  target: EventTarget | null
}

const pressed = (event: OutsideEvent, selector: string) =>
  event.target instanceof Element && event.target.closest(selector) !== null

export const isOnToast = (event: OutsideEvent) => pressed(event, '[data-sonner-toast]')

export const isOnToastClose = (event: OutsideEvent) =>
  pressed(event, '[data-sonner-toast] [data-close-button]')
