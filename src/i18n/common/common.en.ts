/*
 * Gathers the English texts that are not tied to one feature: build updates, brand, buttons,
 * general states, load failures, the error page, toasts and the shell. Two groups are borrowed
 * rather than written here. The configuration error texts sit under their own key, while the gate
 * texts are spread straight into the top level.
 */
import { configErrorTexts } from '../config-error.ts'
import { gateTexts } from '../gate.ts'

/**
 * The spread puts webviewOld and stores beside build and brand, so they are read without a gate
 * prefix. Order matters for equal names: a gate key would replace one written above the spread,
 * and shell, written below it, would replace a gate key.
 */
export default {
  build: {
    newVersion: 'A newer version of Quorel is ready.',
    update: 'Update',
    updateWaits: 'Something here is unfinished, so Quorel will update when it next starts.',
  },
  brand: {
    name: 'Quorel',
    tagline: "A calm, shared space for your family's day.",
  },
  actions: {
    cancel: 'Cancel',
    save: 'Save',
    send: 'Send',
    close: 'Close',
    retry: 'Try again',
    back: 'Back',
    continue: 'Continue',
    confirm: 'Confirm',
    discard: 'Discard',
    open: 'Open',
    accept: 'Accept',
    notNow: 'Not now',
    delete: 'Delete',
    copy: 'Copy',
    search: 'Search',
    clearSearch: 'Clear search',
    logOut: 'Log out',
  },
  states: {
    loading: 'Loading…',
    today: 'Today',
    yesterday: 'Yesterday',
    error: 'Something went wrong',
    offline: "You're offline",
    unknownPerson: 'Someone',
    unsaved: 'Not saved yet',
    searchFailed: "The search didn't work just now. Try again in a moment.",
  },
  loadFailed: {
    title: "We couldn't load this",
    body: 'Something went wrong on the way. Nothing is lost — try again in a moment.',
    retry: 'Try again',
  },
  errorPage: {
    title: 'Something went wrong',
    body: "The app hit an error it wasn't expecting. Nothing you've saved is affected.",
    detailsLabel: 'What happened',
    reload: 'Reload',
    home: 'Go to Chats',
    unexpected: 'An unexpected error occurred',
    stackTrace: 'Stack trace (development)',
    support: "If this keeps happening, send us the details above and we'll look into it.",
  },
  toast: {
    regionAria: 'Notifications',
  },
  configError: configErrorTexts.en,
  ...gateTexts.en,
  shell: {
    callOngoing: 'Call in progress',
    sessionOngoing: 'Online session in progress',
    ongoingBody: 'Tap to return to Quorel',
    appUpdate:
      'A newer version of the Quorel app is out. Update the app to get the latest changes.',
    appUpdateAction: 'Get the new version',
  },
} as const
