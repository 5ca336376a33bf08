import type { Speaker } from './Speaker.ts'

/** An answer in a call, while it is given. A sound stops only its voice, as it may be a cough; new words end it. */
export class Answer {
  private readonly stop = new AbortController()
  private voice?: { speaker: Speaker; silenced: AbortSignal }
  private unsaid = ''

  /** Tells whether the call ends with it. */
  ended: Promise<boolean> = Promise.resolve(false)
  readonly stopped = this.stop.signal
  readonly end = (): void => this.stop.abort()

  say = (words: string): void => {
    if (this.voice && !this.voice.silenced.aborted) this.voice.speaker.add(words)
    else this.unsaid += words
  }

  /** Says what has come meanwhile, and what follows. */
  goOn(speaker: Speaker, silenced: AbortSignal): void {
    this.voice = { speaker, silenced }
    speaker.add(this.unsaid)
    this.unsaid = ''
  }
}
