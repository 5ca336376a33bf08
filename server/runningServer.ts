/** One server holds a data folder at a time. Its address stands there, so that a second start can name it. */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createWorld, type World } from './World.ts'

/** A server that is just ending still holds the folder for a moment. */
const WAIT_MS = 1500

const addressFile = (folder: string) => join(folder, 'address')

export function noteAddress(folder: string, address: string) {
  try {
    writeFileSync(addressFile(folder), address)
  } catch (failure) {
    // On a full disk the server can still be read.
    console.error('address', failure)
  }
}

/** The folder's world, or nothing when another server holds it. */
export async function openWorld(folder: string, testSwitch: boolean, waitMs = WAIT_MS): Promise<World | undefined> {
  const end = Date.now() + waitMs
  for (;;)
    try {
      return createWorld(folder, testSwitch)
    } catch (error) {
      if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error
      if (Date.now() >= end) return undefined
      await new Promise((resolve) => setTimeout(resolve, 100))
    }
}

export function readAddress(folder: string): string {
  try {
    return readFileSync(addressFile(folder), 'utf8')
  } catch {
    return ''
  }
}
