export default {
  timeline: {
    voiceCall: 'Voice call',
    videoCall: 'Video call',
    ringing: 'Ringing…',
    inProgress: 'In progress',
    noAnswer: 'No answer',
    missed: 'Missed call',
    declinedOwn: 'Call declined',
    declined: 'Declined',
    cancelledOwn: 'Call cancelled',
    ended: 'Call ended',
    youStarted: 'You started a call',
    callerCalled: '{{name}} called',
    join: 'Join call',
    caller: 'Caller',
  },
}
