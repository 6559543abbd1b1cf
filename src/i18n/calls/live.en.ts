/** What a live session says by itself, whichever screen shows it. */
export default {
  live: {
    room: {
      joined: '{{name}} joined the room',
      left: '{{name}} left the room',
      removed: '{{name}} was removed from the room',
      youRemoved: 'You have been removed from this room',
      blocked: '{{name}} was blocked from the room',
      youBlocked: 'You have been blocked from this room',
      unblocked: 'A participant was unblocked',
      youMuted: 'You have been muted by the host',
      youUnmuted: 'You have been unmuted by the host',
      handRaised: '{{name}} raised their hand',
      cohost: '{{name}} was promoted to co-host',
      youCohost: 'You have been promoted to co-host',
      host: '{{name}} was promoted to host',
      youHost: 'You are now the host',
      settingsUpdated: 'Room settings have been updated',
      failed: 'Room operation failed',
    },
    join: {
      timedOut: 'Joining took too long. Please try again.',
      displaced: "You've joined on another device or tab",
      failed: 'Failed to join room',
      tooManyRedirects:
        'Unable to connect to room after multiple attempts. Please refresh the page.',
      unreachable: "Couldn't reach the call server. Please try again.",
      notReady: 'Room not ready. Please wait for the room to finish connecting.',
    },
    media: {
      notFound: 'Camera or microphone not found. Please check your device connections.',
      inUse:
        'Camera or microphone is already in use. Please close other tabs or applications using your camera/microphone.',
      inUseIos:
        'Camera or microphone is in use by another app. Please close other apps and try again.',
      constraints:
        'The requested camera or microphone settings are not supported by your device. Trying with default settings...',
      denied:
        "Camera and microphone access denied. Please click the camera icon in your browser's address bar and allow access.",
      deniedIos:
        'Camera and microphone access denied. Please go to Settings > Safari > Camera & Microphone and allow access for this site.',
      invalid: 'Invalid media settings. Please try again.',
      dismissed:
        'Permission request was dismissed. Please try again and allow access to camera and microphone.',
      aborted: 'Media request was cancelled. Please try again.',
      unknown:
        'Unable to access camera or microphone. Please check your device settings and try again.',
      microphoneLost: 'Your microphone was disconnected. Unmute to use another one.',
      voiceOnly: "The camera isn't available. You are live with your voice.",
      notResumed: 'Your microphone and camera were turned off when the connection dropped.',
      touchForSound: 'Tap the page to hear.',
    },
    screen: {
      supported: 'Screen sharing is supported',
      notOnSafari:
        'Screen sharing is not supported on Safari. Please use Chrome, Firefox, or Edge on desktop.',
      notOnAndroid:
        'Screen sharing is not supported on Android browsers. Please use a desktop browser.',
      notOnIos: 'Screen sharing is not supported on iOS. Please use a desktop browser.',
      notInThisBrowser:
        'Screen sharing is not supported in this browser. Please use Chrome, Firefox, or Edge on desktop.',
      notOffered: 'Screen sharing is not supported in this browser or on mobile devices.',
      unsupported: 'Screen sharing is not supported in this browser.',
      denied: 'Screen sharing permission was denied. Please allow screen sharing to continue.',
      cancelled: 'Screen sharing was cancelled.',
      unsent: "Your screen can't be shared right now. Please try again.",
      already: 'Already sharing screen',
      unavailable: 'Screen sharing not available',
      failed: 'Screen sharing failed',
    },
    conflict: {
      title: "You're in another online session",
      body: "Two online sessions can't run at once. To join this session, the current call or session will end.",
      endAndJoin: 'End the current one and join',
      cancel: 'Cancel',
    },
  },
} as const
