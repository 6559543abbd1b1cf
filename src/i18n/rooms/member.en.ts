/** Who a member of a room is. */
export default {
  memberProfile: {
    a11y: 'Room member profile',
    message: 'Message',
    you: 'This is you',
    noCallNote:
      'There are no personal calls inside Rooms. If the conversation continues, you can call from the private chat.',
    role: {
      company: 'Quorel',
      host: 'Host',
      cohost: 'Co-host',
      moderator: 'Moderator',
    },
  },
} as const
