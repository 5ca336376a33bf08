/** A change can't be sent yet, because a record that it refers to has to be created on the server first. */
export class PushPostponed extends Error {}
