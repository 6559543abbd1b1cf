/** What may be uploaded, and why it was not. */
export default {
  upload: {
    limits: {
      photos: 'Up to {{n}} photos, each at most {{mb}} MB',
      photo: 'One photo, at most {{mb}} MB',
      photoOrVideo: 'A photo up to {{photoMb}} MB, or a video up to {{videoMb}} MB',
      photosOrPdf: 'A photo or a PDF, each at most {{mb}} MB',
    },
    failed: {
      offline: "You're not connected to the internet. Once you are, tap again.",
      session: "You've been signed out. Sign in again, then tap once more.",
      forbidden: "You don't have permission to add photos to this record.",
      tooLarge: 'This photo is larger than {{mb}} MB. Choose a smaller one.',
      tooLargeVideo: 'This video is larger than {{mb}} MB. Choose a shorter one.',
      type: "This kind of file isn't accepted. Choose a JPG or PNG photo.",
      typeMedia: "This kind of file isn't accepted. Choose a photo or a video.",
      storageFull:
        "Your account's storage is full. Delete a few old photos or files, then try again.",
      notHere: "Adding photos isn't available in this version yet.",
      server: 'The problem is on our side. Please try again in a little while.',
    },
    refLabel: 'Ref:',
  },
} as const
