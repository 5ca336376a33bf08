/** The server cannot take this yet: something that it names has to go first. */
export class PushPostponed extends Error {}
