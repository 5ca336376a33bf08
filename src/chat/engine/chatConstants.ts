/** Images and files that one message may carry. */
export const MAX_ATTACHMENTS_PER_SEND = 20
