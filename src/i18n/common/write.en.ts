export default {
  write: {
    unsure: "We can't tell yet whether that went through. Check your connection and try again.",
  },
} as const
