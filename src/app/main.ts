void import('./Application.tsx').then(({ boot }) => boot())

export {}
