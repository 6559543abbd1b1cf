/** Where files to send can come from. The device opens what the source asks for. */
export interface AttachmentSource {
  key: string
  /** The types of files that the device offers. */
  accept: string
  /** Opens the camera instead of a list of files. */
  capture?: 'environment'
  multiple: boolean
}

export const attachmentSources = [
  { key: 'camera', accept: 'image/*', capture: 'environment', multiple: false },
  { key: 'photoLibrary', accept: 'image/*', multiple: true },
  { key: 'recordVideo', accept: 'video/*', capture: 'environment', multiple: false },
  { key: 'videoLibrary', accept: 'video/*', multiple: true },
  {
    key: 'document',
    accept: [
      'application/pdf',
      'application/msword',
      'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
      'application/vnd.ms-excel',
      'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      'text/plain',
    ].join(','),
    multiple: true,
  },
] as const satisfies readonly AttachmentSource[]

/** The sources for the assistant, which reads one thing a message. */
export const assistantSources = [
  { key: 'camera', accept: 'image/*', capture: 'environment', multiple: false },
  { key: 'gallery', accept: 'image/*', multiple: false },
  { key: 'pdf', accept: 'application/pdf', multiple: false },
] as const satisfies readonly AttachmentSource[]
