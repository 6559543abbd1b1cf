import { useMutation } from '@tanstack/react-query'
import { MessageActions } from './page-messages.ts'

/** An action waits for no network: it fails in time, and the person decides. */
const networkMode = 'always'

export const useEditMessage = () =>
  useMutation({ mutationFn: MessageActions.editMessage, networkMode })

export const useDeleteMessage = () =>
  useMutation({ mutationFn: MessageActions.deleteMessage, networkMode })

export const useToggleReaction = () =>
  useMutation({ mutationFn: MessageActions.toggleReaction, networkMode })
