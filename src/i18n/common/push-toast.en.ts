/**
 * Supplies the English title and body for notices about account security, deletion, practitioner
 * checks, clinic sessions, assistant messages and growth steps, plus one shared label for opening
 * them. The texts have no placeholders, so a notice names no person, clinic or time and points to
 * the app for the details. The verified and rejected notices share the title 'Account information
 * review', so only the body tells the outcome. Likewise the deletion request and its reminder both
 * say that the account can still be kept, which holds only while the waiting period runs.
 */
export default {
  pushToast: {
    open: 'Open',
    securitySignin: {
      title: 'New sign-in to your account',
      body: "If this wasn't you, check your account in Settings.",
    },
    securityContact: {
      title: 'Your phone number was changed',
      body: "If you didn't change it, check your account in Settings.",
    },
    deletionRequested: {
      title: 'Account deletion requested',
      body: 'Your account will be deleted after the waiting period. Until then you can keep it.',
    },
    deletionReminder: {
      title: 'Your account will be deleted soon',
      body: 'If you want to keep it, you can still cancel the deletion.',
    },
    deletionCancelled: {
      title: 'Account deletion cancelled',
      body: "Your account stays. There's nothing more to do.",
    },
    practitionerVerified: {
      title: 'Account information review',
      body: 'Your number was verified. You can now connect with families.',
    },
    practitionerRejected: {
      title: 'Account information review',
      body: 'Your number was not verified. See why and correct it.',
    },
    clinicSchedule: {
      title: "Tomorrow's schedule",
      body: 'Your clinic schedule for tomorrow is ready.',
    },
    clinicSessionReminder: {
      title: 'Clinic session coming up',
      body: 'You have a clinic session soon.',
    },
    clinicSessionChanged: {
      title: 'Clinic session updated',
      body: 'One of your clinic sessions has changed.',
    },
    clinicReport: {
      title: 'Report ready',
      body: 'A report from the clinic is ready to read.',
    },
    assistantReply: {
      title: 'Quorel replied',
      body: "There's a new answer in your chat.",
    },
    assistantCheckin: {
      title: 'A message from Quorel',
      body: 'Your daily message is here.',
    },
    skillsStep: {
      title: 'Step confirmed',
      body: 'A step on the growth path has been confirmed.',
    },
  },
}
