/** Runs in the browser's audio thread. Collects samples in blocks, so that few messages to the page are needed. */
const BLOCK = 4096

class BlockProcessor extends AudioWorkletProcessor {
  constructor() {
    super()
    this.block = new Float32Array(BLOCK)
    this.length = 0
  }

  process([[samples]]) {
    // While no microphone is connected, there are no samples.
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
