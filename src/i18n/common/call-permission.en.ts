/**
 * Asks for microphone access before a first call, with one body for audio calls and another that
 * adds the camera for video.
 */
export default {
  callPermission: {
    title: 'Before your first call',
    bodyAudio:
      'For calls to work, your browser will ask to use your microphone. This happens once — choose Allow when it asks.',
    bodyVideo:
      'For calls to work, your browser will ask to use your microphone and camera. This happens once — choose Allow when it asks.',
    privacy: "Only the people in your call hear and see you — Quorel doesn't listen in.",
  },
}
