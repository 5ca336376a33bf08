/** Runs where the sound is made, apart from the page: gathers it in blocks, so that few messages are needed. */
const BLOCK = 4096

class BlockProcessor extends AudioWorkletProcessor {
  constructor() {
    super()
    this.block = new Float32Array(BLOCK)
    this.length = 0
  }

  process([[samples]]) {
    // Without a microphone behind it there is nothing for a moment.
    for (const sample of samples ?? []) {
      this.block[this.length++] = sample
      if (this.length < BLOCK) continue
      this.port.postMessage(this.block, [this.block.buffer])
      this.block = new Float32Array(BLOCK)
      this.length = 0
    }
    return true
  }
}

registerProcessor('call-blocks', BlockProcessor)
