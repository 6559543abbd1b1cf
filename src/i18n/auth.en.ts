export default {
  notFound: {
    title: 'This page could not be found',
    body: 'The page you are looking for does not exist, or has moved.',
    backHome: 'Back Home',
  },
  persona: {
    switchNotYet: "Switching between homes isn't ready yet.",
    switchFailed: "Couldn't switch. Please try again.",
  },
} as const
