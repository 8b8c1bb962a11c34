import { confirmAction } from '../../../shared/controls/dialog.tsx'

export const confirmLeaving = (item: 'overlay' | 'webhook') =>
  confirmAction({
    title: 'Leave without saving?',
    text: `Your changes to this ${item} will be lost.`,
    action: 'Discard changes',
    cancel: 'Keep editing',
    danger: true,
  })
