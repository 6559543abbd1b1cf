/** What a shared link shows, mostly to somebody who is not signed in. */
export default {
  share: {
    landingKicker: 'Room invitation',
    landingGenericTitle: "You're invited to a Room on Quorel",
    landingGenericBody:
      'A calm space for families. Sign in to see this Room and join the conversation.',
    landingSignIn: 'Sign in to Quorel',
    landingHint: 'Signing in takes a phone number and a one-time code — nothing more.',
  },
  eventShare: {
    landingKicker: 'Event invitation',
    landingGenericTitle: "You're invited to an event on Quorel",
    landingGenericBody:
      'A calm online event for families. Sign in to see the details and register.',
    landingSignIn: 'Sign in to register',
    landingHint: 'Signing in takes a phone number and a one-time code — nothing more.',
    landingFree: 'Free',
    resolving: 'Opening the event…',
  },
} as const
