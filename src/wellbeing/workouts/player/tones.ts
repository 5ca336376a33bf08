/** Short tones at the changes of a run. The first one has to be asked for within a tap, or phones let none sound. */
export class Tones {
  private context: AudioContext | undefined

  beep(frequency: number, seconds = 0.12, gain = 0.18, afterSeconds = 0): void {
    try {
      const context = (this.context ??= new AudioContext())
      // After a call or a long pause the phone has put it to rest.
      if (context.state !== 'running') void context.resume().catch(() => undefined)
      const start = context.currentTime + afterSeconds
      const oscillator = context.createOscillator()
      const volume = context.createGain()
      oscillator.frequency.value = frequency
      volume.gain.setValueAtTime(gain, start)
      volume.gain.exponentialRampToValueAtTime(0.001, start + seconds)
      oscillator.connect(volume).connect(context.destination)
      oscillator.start(start)
      oscillator.stop(start + seconds)
    } catch {
      // A run goes on without tones.
    }
  }

  close(): void {
    void this.context?.close().catch(() => undefined)
    this.context = undefined
  }
}
