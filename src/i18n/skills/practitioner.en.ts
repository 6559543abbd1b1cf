/** What only a practitioner reads. A key under `asPractitioner` stands in for the same key of the family. */
export default {
  asPractitioner: {
    growth: {
      map: {
        confirmedFamily_one: 'the family confirmed {{n}} step',
        confirmedFamily_other: 'the family confirmed {{n}} steps',
        notApplicable_one:
          "{{n}} step does not fit {{name}}'s daily life as the family described it and is left off this map.",
        notApplicable_other:
          "{{n}} steps do not fit {{name}}'s daily life as the family described it and are left off this map.",
        reported: 'the family saw {{n}}, waiting to be confirmed',
      },
      sentence: {
        confirmedFamily_one: 'The family confirmed {{n}} step.',
        confirmedFamily_other: 'The family confirmed {{n}} steps.',
        step: {
          unknown: 'The family has not been asked about this step yet.',
          not_yet: 'The family said this step is not there yet.',
        },
        reported_one: 'The family has seen {{n}} step; it is waiting to be confirmed.',
        reported_other: 'The family has seen {{n}} steps; they are waiting to be confirmed.',
      },
      legend: {
        seen: 'seen by the family',
      },
      status: {
        reported: 'seen by the family',
      },
      statusLong: {
        reported: 'seen by the family, waiting for confirmation',
      },
      path: {
        notShared: 'This branch is not part of the access the family gave you.',
        notApplicable_one:
          "{{n}} step does not fit {{name}}'s daily life as the family described it and is left out here.",
        notApplicable_other:
          "{{n}} steps do not fit {{name}}'s daily life as the family described it and are left out here.",
      },
      step: {
        practices: 'Practice at home',
        laterNote: 'Usually comes up around age {{n}}.',
        ruledOut:
          "From what the family said about {{name}}'s daily life, this step does not apply now.",
        confirmNote: {
          family: 'The family may confirm this step too.',
          therapist: 'A therapist confirms this step.',
          self: "This step is the person's own; they answer it themselves.",
        },
      },
      ask: {
        unsure: "That's fine. This branch stays unasked.",
      },
    },
  },
  practitioner: {
    cancel: 'Cancel',
    confirmedBy: {
      you: 'You confirmed it',
      practitioner: 'Confirmed by a therapist',
      family: 'Confirmed by the family',
      any: 'Confirmed',
    },
    step: {
      confirm: 'I confirm',
      assign: 'Give a task',
      note: 'Note',
      notYourLevel: 'With the access the family gave you, confirming this step is not yours to do.',
    },
    tasks: {
      title: 'Tasks for this step',
      none: 'You have not given a task for this step yet.',
      status: {
        open: 'Not done yet',
        done: 'Done',
        assigner_paused: 'Not done yet',
        assigner_disconnected: 'Not done yet',
      },
      familyNote: 'The family wrote: “{{note}}”',
    },
    assign: {
      title: 'Give a task',
      intro: "Pick one or more; they go into the family's home plan.",
      type: {
        practice: 'Home practice',
        printable: 'Printable',
        evidence: 'Photo or video',
      },
      alreadyOpen: 'You gave this already and it is not done yet.',
      protocol: 'Session structure (for you)',
      protocolHint: 'For your own session; it is not given to the family.',
      deadline: 'Deadline',
      deadlineHint: 'Optional; for every selected task.',
      deadlineNone: 'No deadline',
      deadlineClear: 'Remove the deadline',
      instructions: 'A note for the family',
      instructionsPlaceholder: 'For example, five minutes a day, during play',
      instructionsHint: "Optional; the family sees it on this task's card.",
      send: 'Give to the family',
      sendMany: 'Give {{n}} to the family',
      done: 'The task was given to the family.',
      doneMany: '{{n}} tasks were given to the family.',
      partial: '{{given}} given. These were not: {{titles}}. Please try again.',
      failed: 'It was not given. Please try again.',
      readOnly: 'With the access the family gave you, giving tasks is not yours to do.',
    },
    note: {
      title: 'A note on this step',
      intro: "Keep it short; it stays in this step's history.",
      save: 'Save note',
      saved: 'Note saved.',
    },
    history: {
      you: 'You',
      familySaw: 'seen by the family, waiting for confirmation.',
    },
    ask: {
      notYours:
        'With the access the family gave you, answering these questions is not yours to do.',
      onBehalf: {
        parent:
          'This question is written for the family: ask them, or answer from what you have seen. The answer is recorded under your name, as the therapist.',
        self: 'This question is written for the person: ask them. The answer is recorded under your name, as the therapist.',
      },
    },
    clients: {
      ageYears: '{{n}} years old',
      ageMonths_one: '{{n}} month old',
      ageMonths_other: '{{n}} months old',
      openQuestion: 'A question about “{{branch}}” is still unanswered.',
      latest: 'Latest about {{name}}: “{{title}}”, {{date}}',
      nothingYet: 'Nothing is recorded about {{name}} yet.',
      search: 'Search clients by name',
      noMatch: 'No client by that name.',
      sortLabel: 'Sort: {{sort}}',
      sortTitle: 'In what order?',
      sortCurrent: 'Current order',
      sort: {
        activity: 'Last activity',
        name: 'Name',
        connected: 'Newest connection',
      },
      sortHint: {
        activity: 'The child with the newest record or conversation first',
        name: 'Alphabetical',
        connected: 'The family that connected most recently first',
      },
      endedSection: 'Access ended',
      endedHint: 'The earlier conversation with Quorel stays readable.',
      endedOn: 'Ended: {{date}}',
      formerClient: 'Former client',
    },
    client: {
      title: 'Growth path',
      lost: "You no longer have access to this child's growth path. If the family connects you again, they will be back in your list.",
      unsent: 'What you had written was not sent:',
      toList: 'Back to families',
      more: 'More actions',
    },
    level: {
      read: 'Access: view',
      log: 'Access: view and record',
      confirm: 'Access: view, record and confirm',
    },
    life: {
      open: 'Daily life',
      title: 'Daily life',
      empty: 'The family has not filled in this section yet.',
      familyOnly: 'Only the family can change these.',
      openHint: 'School, help with schoolwork, communication, knowing the diagnosis',
      intro:
        "What the family has said about {{name}}'s daily life: school, help with schoolwork, how they communicate, and whether they know about their diagnosis.",
    },
    given: {
      title: 'Tasks you gave',
      hint: 'What you gave the family and what they did',
      doneTitle: 'Recently done',
      openTitle: 'Still open',
      lateTitle: 'More tasks',
      onTheirWay: 'More tasks are on their way…',
      someFailed: "Some tasks couldn't be loaded.",
      open: 'Open',
      doneOn: 'Done, {{date}}',
      dueBy: 'By {{date}}',
      emptyTitle: 'You have not given this family a task yet',
      emptyBody: 'Tap a step in the growth path and choose “Give a task”; it shows up here too.',
    },
    end: {
      row: 'Stop working with this family',
      title: "Stop working with {{name}}'s family?",
      pointSee: "From now on you no longer see or log {{name}}'s growth path.",
      pointTasks: "The tasks you gave stay in the family's home practice.",
      pointAgain: 'The family can invite you again whenever they like.',
      confirm: 'Stop',
      cancel: 'Keep going',
      done: "You stopped working with {{name}}'s family.",
      failed: 'That did not work. Try again.',
    },
    assistant: {
      subtitle: 'Quorel for practitioners',
      openClient: 'Chat about {{name}}',
      askAbout: 'Ask Quorel about {{name}}',
      askAboutHint:
        'What the family and you have recorded, the next step, and notes or tasks recorded once you confirm',
      notHere: 'Quorel for practitioners is not available on your account yet.',
      threadFailed: 'The conversation with Quorel did not open. Try again in a moment.',
      list: {
        search: 'Search clients by name',
        generalCaption: 'A general question, about no particular child',
        noThread: 'No conversation yet',
        endedSection: 'Access ended',
        endedCaption:
          "Your access to this child's growth path ended; the conversation stays readable.",
        formerClient: 'Former client',
        unread: '{{n}} unread',
        emptyTitle: 'No family is connected to you yet',
        emptyBody:
          "When a family invites you to their child's path, that child's conversation opens here. Until then, ask Quorel any general question.",
        noMatch: 'No client by that name.',
      },
      thread: {
        back: 'Back to conversations',
        toList: 'Back to conversations',
        unknown: 'This conversation was not found. The family may no longer be connected.',
        endedSubtitle: 'Access ended',
      },
      consent: {
        title: 'Quorel, by your side',
        text: "Your work is demanding and delicate. Every child has their own pace, and every family leans on your care.\n\nQuorel is here to make staying in touch with families simpler, to give each child's exercises and path a clear structure, and to help with your everyday work.\n\nA few things about this assistant:\n• It reads only what the family has shared with you.\n• Your conversations with it are your own, and families do not see them. Anything recorded at your request shows in the child's growth path under your name.\n• It does not diagnose or advise on medication. The decision stays with you.\n• You can turn it off in the menu at any time.",
        accept: 'Accept and start',
        later: 'Not now',
        failed: 'That did not save. Try again.',
      },
      off: {
        caption: 'Quorel assistant',
        row: 'Turn the assistant off',
        rowHint: 'Quorel will not answer until you accept again in Chat.',
        title: 'Turn Quorel off?',
        pointReplies: 'Quorel no longer answers your messages.',
        pointKept: 'Your earlier conversations stay with you.',
        pointAgain: 'You can turn it on again from Chat whenever you like.',
        confirm: 'Turn off',
        cancel: 'Keep it on',
        done: 'Quorel is turned off.',
        failed: 'That did not work. Try again.',
      },
    },
  },
  evidence: {
    seen: {
      mark: 'Seen',
      marked: 'Seen ✓',
      failed: 'Not saved. Please try again.',
      fromFamily: 'From the family',
    },
  },
} as const
