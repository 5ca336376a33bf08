/** Of the reversed polynomial 0xC96C5795D7870F42, in two halves: JavaScript's long numbers are twenty times slower. */
const HIGH = 0xc96c5795
const LOW = 0xd7870f42

const highs = new Uint32Array(256)
const lows = new Uint32Array(256)
for (let byte = 0; byte < 256; byte += 1) {
  let high = 0
  let low = byte
  for (let bit = 0; bit < 8; bit += 1) {
    const isOdd = low & 1
    low = (low >>> 1) | ((high & 1) << 31)
    high >>>= 1
    if (isOdd) {
      low ^= LOW
      high ^= HIGH
    }
  }
  highs[byte] = high
  lows[byte] = low
}

/** CRC-64/XZ over bytes that come piece by piece. It can be read at any time, and goes on. */
export class Crc64Xz {
  private high = 0xffffffff
  private low = 0xffffffff

  update(bytes: Uint8Array): this {
    let { high, low } = this
    for (let at = 0; at < bytes.length; at += 1) {
      const index = (low ^ bytes[at]!) & 0xff
      low = ((low >>> 8) | (high << 24)) ^ lows[index]!
      high = (high >>> 8) ^ highs[index]!
    }
    this.high = high
    this.low = low
    return this
  }

  digestDecimal(): string {
    return ((BigInt(~this.high >>> 0) << BigInt(32)) | BigInt(~this.low >>> 0)).toString()
  }
}
