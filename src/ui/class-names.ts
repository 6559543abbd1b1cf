import { type ClassValue, clsx } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

/** The names of tailwind.config.ts that the merge cannot guess: it would take them for colours. */
const merge = extendTailwindMerge({
  extend: {
    theme: {
      spacing: ['gutter', 'tap', 'safe-top', 'safe-bottom'],
      borderRadius: ['tail', 'field', 'card', 'bubble', 'sheet', 'pill'],
    },
    classGroups: {
      'font-size': [
        { text: ['micro', 'caption', 'small', 'body', 'lead', 'display', 'title', 'hero'] },
      ],
      leading: [{ leading: ['body'] }],
      shadow: [{ shadow: ['card', 'float', 'sheet'] }],
      'min-h': ['min-h-screen'],
      'max-h': ['max-h-screen'],
      duration: [{ duration: ['fast', 'base', 'slow'] }],
      z: [{ z: ['bar', 'float', 'overlay', 'toaster', 'toast', 'lock', 'splash'] }],
    },
  },
})

/** One class list; of two utilities that set the same property, the later one stays. */
export function mergeClassNames(...values: ClassValue[]): string {
  return merge(clsx(values))
}
