/** What the chat says wherever the person is, not only in its own screens. */
export default {
  actions: {
    deleteFailed: "Couldn't delete the message",
  },
  composer: {
    toastEditFailed: 'Failed to edit message',
    toastEditRejected: 'This message can no longer be edited.',
  },
  live: {
    messageFrom: 'Message from {{name}}.',
  },
  shared: {
    connection: {
      actionFailed:
        "You're not connected right now, so that didn't go through. It will work once you're back online.",
      actionTimedOut: 'That took too long to reach Quorel. Check your connection and try again.',
    },
    denial: {
      generic: "That didn't go through. Please try again.",
      groupTooSmall: 'A group needs at least two other people.',
      nameTooLong: 'That name is too long — 40 characters at most.',
      memberLimit: 'This group has reached its member limit.',
      adminLimit: 'This group already has the maximum number of admins.',
      callFull: 'This call is full.',
      blocked: "That isn't possible with this person.",
      forbidden: "You don't have permission to do that.",
      notFound: 'That conversation is no longer available.',
      validation: "Quorel couldn't accept that — check the details and try again.",
      fileTooLarge: 'This file is too large to be sent.',
      fileType: "This kind of file can't be sent.",
      storageFull:
        "Your account's storage is full. Delete a few old photos or files, then try again.",
    },
  },
}
