/**
 * Holds the help questions as an ordered list of question and answer pairs. Because of as const
 * the list is a readonly tuple, so code cannot push to it or sort it in place without a type
 * error.
 */
export default {
  p8b: {
    helpFaq: 'Frequently asked questions',
    faqBackAria: 'Back to Settings',
    faq: [
      {
        q: 'What happens to my message if the connection drops?',
        a: "What you wrote stays in the conversation. If it isn't sent once you're back online, you can send it again from there.",
      },
      {
        q: 'Does Quorel give advice about medication?',
        a: "No. It keeps the medication and doses you record. Ask your doctor about anything you're unsure of.",
      },
      {
        q: 'What if I forget my app lock PIN?',
        a: 'Choose “Sign out” on the lock screen, then sign in again with your phone number. That turns the lock off, and you can set a new PIN in Settings.',
      },
    ],
  },
} as const
