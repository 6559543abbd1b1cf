/** What is said before the browser asks for the microphone or the camera. */
export default {
  explain: {
    titleMic: 'Using your microphone',
    titleCamera: 'Using your camera and microphone',
    bodyMic:
      'For the call to work, your browser will ask to use your microphone. This happens once — choose Allow when it asks.',
    bodyCamera:
      'For the video call to work, your browser will ask to use your camera and microphone. This happens once — choose Allow when it asks.',
    privacy:
      'Only the person on the other end of the call hears and sees you — nothing is recorded.',
    continue: 'Continue',
    cancel: 'Not now',
  },
} as const
